import { inject } from '@angular/core';
import { Router } from '@angular/router';

/** What leads to a page shows as soon as the app has that page. */
export const hasPage = (path: string): boolean => inject(Router).config.some(route => route.path === path);

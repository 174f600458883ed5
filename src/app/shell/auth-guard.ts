import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import { AppStore } from '../store/app-store';

/** A page that needs a loaded organisation shows the sign-in page while there is none. */
export const authGuard: CanActivateFn = () =>
  !!inject(AppStore).getState().organisationState?.organisationId || inject(Router).parseUrl('/login');

/** A tap ends before the page that it opens is made. */
export const afterTap: CanActivateFn = () => new Promise<boolean>(resolve => setTimeout(resolve, 0, true));

/** Whoever is in an organisation leaves it by signing out, not with the browser's back button. */
export const signInGuard: CanActivateFn = () => !inject(AppStore).getState().organisationState?.organisationId;

import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { passOverPage } from '../forms/screens/form-guard';
import { AppStore } from '../store/app-store';
import { shouldFilterByUserAssignments } from './task-assignment';

/**
 * Where people say by PIN who they are, a task is open in somebody's name. A browser remembers its page, and would open it
 * again for whoever comes next.
 */
export const isTaskStillOpen: CanActivateFn = () => {
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return true;
  if (shouldFilterByUserAssignments(inject(AppStore).getState())) return true;
  // under the form that it has led to
  if (document.querySelector('app-task-details.ion-page-hidden')) return true;
  passOverPage();
  return false;
};

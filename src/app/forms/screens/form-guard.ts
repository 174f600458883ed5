import { inject } from '@angular/core';
import { type CanActivateFn, type CanDeactivateFn, Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { AppStore } from '../../store/app-store';

/** A form in which something was saved is left once somebody has signed it. */
export const mayLeaveForm: CanDeactivateFn<{ sign(): void }> = page => {
  const { isSigning, selectedFormAndInstance } = inject(AppStore).getState().formState;
  // a phone keeps what it cannot send
  if (!selectedFormAndInstance?.hasUnsignedChanges || (isSigning && Capacitor.isNativePlatform())) return true;
  page.sign();
  return false;
};

/** A browser's Back and Forward remember the page of a form that was closed long since: it would be empty. */
export const hasForm: CanActivateFn = () =>
  inject(Router).currentNavigation()?.trigger !== 'popstate' ||
  !!inject(AppStore).getState().formState.selectedFormAndInstance;

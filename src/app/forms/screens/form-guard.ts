import { inject } from '@angular/core';
import type { CanDeactivateFn } from '@angular/router';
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

import { inject } from '@angular/core';
import { type NavigationError, Router } from '@angular/router';
import { AppReload } from '../services/app-reload';
import { Confirmation } from '../services/confirmation';

export async function offerToTryAgain({ url }: NavigationError): Promise<void> {
  const appReload = inject(AppReload);
  const router = inject(Router);
  const mayTryAgain = await inject(Confirmation).ask(
    'We found a problem',
    'This page could not be opened. Please check your connection and try again.',
    'Try again',
  );
  if (!mayTryAgain) return;
  if (await appReload.isPossible()) await appReload.start();
  else await router.navigateByUrl(url);
}

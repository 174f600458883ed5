import { inject } from '@angular/core';
import { type NavigationError, Router } from '@angular/router';
import { Confirmation } from '../services/confirmation';

/** In a browser, a page's code may still have to be fetched when the page is opened. */
export async function offerToTryAgain({ url }: NavigationError): Promise<void> {
  const router = inject(Router);
  const mayTryAgain = await inject(Confirmation).ask(
    'We found a problem',
    'This page could not be opened. Please check your connection and try again.',
    'Try again',
  );
  if (mayTryAgain) await router.navigateByUrl(url);
}

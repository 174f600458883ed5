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
  if (!mayTryAgain) return;
  // many browsers never fetch a module again that they could not fetch once: only the app as a whole can be
  const isReachable = await fetch(document.baseURI, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  );
  if (isReachable) location.reload();
  else await router.navigateByUrl(url);
}

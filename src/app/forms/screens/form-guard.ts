import { inject } from '@angular/core';
import { type CanActivateFn, type CanDeactivateFn, Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { AppStore } from '../../store/app-store';
import { SignedForms } from '../../workflow/signed-forms';

/** A form in which something was saved is left once somebody has signed it. */
export const mayLeaveForm: CanDeactivateFn<{ sign(): void }> = page => {
  const { isSigning, selectedFormAndInstance: open } = inject(AppStore).getState().formState;
  // a phone keeps what it cannot send
  if (!open?.hasUnsignedChanges || (isSigning && Capacitor.isNativePlatform())) return true;
  if (inject(SignedForms).isOnlyHelped(open)) return true;
  page.sign();
  return false;
};

/** A browser's Back and Forward remember the page of a form that was closed since. It would be empty: they pass it over. */
export const hasForm: CanActivateFn = () => {
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return true;
  // it has just been closed, and still slides out
  if (document.querySelector('app-dynamic-form:not(.ion-page-hidden)')) return false;
  if (inject(AppStore).getState().formState.selectedFormAndInstance) return true;
  passOverPage();
  return false;
};

/** Goes on to the next page that is neither the refused one nor the one on show, from which many a form was opened. */
export function passOverPage(): void {
  // missing in older browsers, where the user stays
  if (!('navigation' in window)) return;
  const refused = navigation.currentEntry!.index;
  const goOn = () => {
    const pages = navigation.entries().map(({ url }) => url);
    const shown = navigation.currentEntry!.index;
    const step = Math.sign(refused - shown);
    let next = refused;
    while (pages[next] && (pages[next] === pages[refused] || pages[next] === pages[shown])) next += step;
    if (pages[next]) history.go(next - shown);
  };
  // the router first returns to the page on show
  addEventListener('popstate', goOn, { once: true });
}

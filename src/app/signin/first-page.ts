import type { AppState } from '../store/app-state';
import { Configuration, KVO_PRODUCT_CODE, OZT_PRODUCT_CODE } from '../store/configuration';

type Page = 'home' | 'to-do-list' | 'checklist';

/** Where the day begins, as the organisation and the edition have it. */
export function firstPage(state: AppState): `/${Page}` {
  const beginsAtHome = state.organisationState?.mobileHomePage === Configuration.DEFAULT_MAIN_PAGE_HOME;
  return beginsAtHome ? '/home' : `/${workPage(state)}`;
}

/** Where the user goes on after what a notification has asked for. */
export function workPage({ globalConstant, organisationState }: AppState): Page {
  if (globalConstant?.product === OZT_PRODUCT_CODE) return 'checklist';
  return globalConstant?.product === KVO_PRODUCT_CODE && organisationState?.mobileHomePage ? 'to-do-list' : 'home';
}

import type { AppState } from '../store/app-state';
import { Configuration, KVO_PRODUCT_CODE, OZT_PRODUCT_CODE } from '../store/configuration';

/** Where the day begins, as the organisation and the edition have it. */
export function firstPage({ globalConstant, organisationState }: AppState): '/home' | '/to-do-list' | '/checklist' {
  const mobileHomePage = organisationState?.mobileHomePage;
  if (mobileHomePage === Configuration.DEFAULT_MAIN_PAGE_HOME) return '/home';
  if (globalConstant?.product === OZT_PRODUCT_CODE) return '/checklist';
  return mobileHomePage && globalConstant?.product === KVO_PRODUCT_CODE ? '/to-do-list' : '/home';
}

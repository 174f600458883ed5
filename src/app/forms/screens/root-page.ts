import type { AppState } from '../../store/app-state';
import { KVO_PRODUCT_CODE } from '../../store/configuration';

/** Where the back button of a form's page leads when the app was started on that page. */
export const rootPageOf = ({ globalConstant }: AppState): 'home' | 'checklist' =>
  globalConstant?.product === KVO_PRODUCT_CODE ? 'home' : 'checklist';

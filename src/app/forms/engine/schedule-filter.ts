import type { AppState } from '../../store/app-state';
import { KVO_PRODUCT_CODE } from '../../store/configuration';

/** On sites everybody fills in their own checklists, unless the organisation shares them; -1 for everybody's. */
export function staffIdToFilterScheduledForms({ globalConstant, organisationState, userState }: AppState): number {
  const shared = globalConstant?.product !== KVO_PRODUCT_CODE || organisationState?.useScheduledFormsInTeamMode;
  return (!shared && userState.user?.staffId) || -1;
}

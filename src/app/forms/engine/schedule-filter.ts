import type { AppState } from '../../store/app-state';
import { editionOf } from '../../store/edition';
import type { Form, FormInstance } from './form';

/** On sites everybody fills in their own checklists, unless the organisation shares them; -1 for everybody's. */
export function staffIdToFilterScheduledForms(state: AppState): number {
  const shared = editionOf(state) === 'ostrel' || state.organisationState?.useScheduledFormsInTeamMode;
  return (!shared && state.userState.user?.staffId) || -1;
}

/** What was begun on this device bears no name until its first save has ended. */
export const isCreatedBy = ({ createdByStaffId, formInstanceId }: FormInstance, staffId: number): boolean =>
  createdByStaffId ? createdByStaffId === staffId : !formInstanceId;

/** Whether this is the user's instance of the day: a colleague's answers no pre-start or quiz of theirs. */
export function countsForUser(instance: FormInstance, form: Form | undefined, state: AppState): boolean {
  const staffId = state.userState.user?.staffId ?? -1;
  const isPreStart = form && form.initialFormId === state.globalConstant?.dailyPrestartInitialFormId;
  const isShared = !isPreStart && form?.formPurpose !== 'Quiz' && staffIdToFilterScheduledForms(state) < 0;
  return isShared || isCreatedBy(instance, staffId);
}

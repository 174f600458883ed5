import type { AppState } from '../../store/app-state';
import { editionOf } from '../../store/edition';
import type { Form, FormInstance } from './form';

/** On sites everybody fills in their own checklists, unless the organisation shares them; -1 for everybody's. */
export function staffIdToFilterScheduledForms(state: AppState): number {
  const shared = editionOf(state) === 'ostrel' || state.organisationState?.useScheduledFormsInTeamMode;
  return (!shared && state.userState.user?.staffId) || -1;
}

/** The same for the lists that the server is asked for; null for everybody's. */
export const staffIdToAskFor = (state: AppState): number | null | undefined =>
  state.organisationState?.useScheduledFormsInTeamMode === false && editionOf(state) === 'kelvo'
    ? state.userState.user?.staffId
    : null;

/** What was begun on this device bears no name until its first save has ended. */
export const isCreatedBy = ({ createdByStaffId, formInstanceId }: FormInstance, staffId: number): boolean =>
  createdByStaffId ? createdByStaffId === staffId : !formInstanceId;

/** Whether this is the user's instance of the day: a colleague's answers no pre-start or quiz of theirs. */
export function countsForUser(instance: FormInstance, form: Partial<Form> | undefined, state: AppState): boolean {
  const staffId = state.userState.user?.staffId ?? -1;
  const isPreStart = !!form && form.initialFormId === state.globalConstant?.dailyPrestartInitialFormId;
  const isShared = !isPreStart && !isOwnQuiz(form, staffId) && staffIdToFilterScheduledForms(state) < 0;
  return isShared || isCreatedBy(instance, staffId);
}

/** An account that belongs to nobody has no quizzes of its own. */
export const isOwnQuiz = (form: Partial<Form> | undefined, staffId: number | null | undefined): boolean =>
  form?.formPurpose === 'Quiz' && Number(staffId) > 0;

import type { ActionOfType } from '../../store/app-action';
import { versionOf } from './answer-merge';
import { mergeAnswers } from './answers';
import { isReasonObsolete } from './fill-answer';
import type { Answer, FormInstance } from './form';
import type { InstanceToUpdate } from './form-actions';
import { isFormInstanceComplete } from './form-logic';
import { signAllAnswers } from './form-signing';
import { isSameInstance } from './instance-identity';

/** What a bulk change sends: each instance once, with nothing but its changed answers. */
export function prepareBulkAnswers(change: ActionOfType['FORM_BULK_SAVE_ANSWER']): FormInstance[] {
  const { answer, selectedStaff, instancesToUpdate, form, equipment, startOfWeekDay, organisationTimezone } = change;
  const [signed] = signAllAnswers([answer], selectedStaff);
  const changes: { held: FormInstance; answers: Answer[] }[] = [];
  for (const row of instancesToUpdate) {
    const answers = answersOfRow(row, signed);
    const former = changes.find(({ held }) => isSameInstance(held, row.fi));
    if (former) former.answers.push(...answers);
    else if (answers.length) changes.push({ held: row.fi, answers });
  }
  return changes.map(({ held, answers }) => ({
    ...held,
    answers,
    // one that the change leaves incomplete stays as it was
    isComplete: held.isComplete || isFormInstanceComplete(mergeAnswers(held.answers ?? [], answers), form, equipment),
    whenLastModifiedInMobile: Date.now(),
    lastModifiedByStaffId: selectedStaff?.staffId ?? held.lastModifiedByStaffId,
    startOfWeekDay: held.startOfWeekDay ?? startOfWeekDay ?? 0,
    formFrequencyId: held.formFrequencyId ?? form.formFrequencyId,
    organisationTimezone: held.organisationTimezone || organisationTimezone,
  }));
}

/** Nothing when the row does not show the question. What people have added to an answer stays with its new value. */
function answersOfRow({ answers }: InstanceToUpdate, answer: Answer): Answer[] {
  const held = answers.find(({ questionId }) => questionId === answer.questionId);
  if (!held) return [];
  const { answerId, attachments, repeatId } = held;
  const changed = {
    ...answer,
    whenLastModifiedInMobile: Date.now(),
    answerId,
    attachments,
    repeatId,
    changedFrom: [versionOf(held)],
  };
  if (answer.notes) return [{ ...changed, changedParts: ['value', 'notes'] }];
  return [{ ...changed, notes: isReasonObsolete(held, answer) ? '' : held.notes, changedParts: ['value'] }];
}

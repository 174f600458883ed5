import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import { hasSameValue } from './answer-merge';
import type { Answer, FormAndInstance, QuestionAndAnswer } from './form';
import { isDateOrTimeQuestion, isEquipmentListQuestion, splitIntoSections } from './form-logic';
import { rowKeyOfAnswer } from './question-rows';

/** Whoever adds a note, a photo or an action to a signed answer does not answer the question. */
const isOnlyAddedTo = ({ changedParts, lastModifiedByStaffId }: Answer) =>
  !!lastModifiedByStaffId && !!changedParts && !changedParts.includes('value');

/** The answers with the name of who signs them; `onlyDirty` leaves out those that were not changed. */
export function signAllAnswers(
  answers: readonly Answer[],
  staff: Staff | null | undefined,
  onlyDirty = false,
): Answer[] {
  const isGivenHere = ({ isDirty, lastModifiedByStaffId, standing }: Answer) =>
    isDirty || (standing === 'given' && !lastModifiedByStaffId);
  return answers.map(answer =>
    !staff || (onlyDirty && !isGivenHere(answer)) || isOnlyAddedTo(answer)
      ? answer
      : {
          ...answer,
          createdByStaffId: answer.createdByStaffId || staff.staffId,
          lastModifiedByStaffId: staff.staffId,
          staffInitials: staff.initials,
          staffName: StaffModel.displayName(staff),
        },
  );
}

/**
 * The same as they are given: by their author, or by nobody until the form is signed. Whoever signed a former value has not
 * seen the new one.
 */
export const signGivenAnswers = (
  answers: readonly Answer[],
  author: Staff | undefined,
  onlyDirty: boolean,
): Answer[] => (author ? signAllAnswers(answers, author, onlyDirty) : answers.map(unsigned));

const unsigned = (answer: Answer): Answer =>
  answer.isDirty && !isOnlyAddedTo(answer)
    ? { ...answer, lastModifiedByStaffId: null, staffInitials: null, staffName: null }
    : answer;

/** Whoever adds something to an answer that they have not given leaves it to its author. */
const isOwn = ({ changedFrom, changedParts }: Answer) =>
  !changedParts || changedParts.includes('value') || !!changedFrom?.some(({ standing }) => standing === 'given');

/** Remembers which of the saved answers were given on this device: their signature is the only thing they lack. */
export function markGiven(saved: readonly Answer[], { questionsAndAnswers }: FormAndInstance): Answer[] {
  const given = new Map(
    questionsAndAnswers.flatMap(({ answer, isDirty }) =>
      answer && (isDirty ? isOwn(answer) : answer.standing === 'given') ? [[rowKeyOfAnswer(answer), answer]] : [],
    ),
  );
  return saved.map(answer => {
    const own = given.get(rowKeyOfAnswer(answer));
    return own && hasSameValue(own, answer) ? { ...answer, standing: 'given' } : answer;
  });
}

/** What goes with the save of a single answer: all that is not saved; of a pinned form everything, each time. */
export const unsavedAnswers = (form: FormAndInstance): Answer[] =>
  form.questionsAndAnswers.flatMap(row => unsavedAnswer(row, form));

function unsavedAnswer(row: QuestionAndAnswer, { isPinnedForm, isRegisterCopy }: FormAndInstance): Answer[] {
  const { answer, isDirty, shouldHide } = row;
  if (!answer || !(isDirty || isPinnedForm)) return [];
  // nobody sees the moment that the app has filled in there
  const isOutOfSight = !isDirty && shouldHide && answer.useSystemTime && !answer.answerId;
  if (isOutOfSight) return [];
  // what was not changed in a copy gives way to the newest register; one that has waited on the phone is still to be signed
  const standing =
    isRegisterCopy && !isDirty ? (answer.standing ?? (answer.changedFrom ? 'given' : 'automatic')) : answer.standing;
  return [{ ...answer, isDirty: !!isDirty, standing }];
}

/**
 * What goes with a signed save, in the name of who signs it: also what is to be signed, and what the app has answered by
 * itself. Nobody signs for what stands in a closed section.
 */
export function answersToSign(form: FormAndInstance, staff: Staff | null, author?: Staff): Answer[] {
  const { questionsAndAnswers, isPinnedForm } = form;
  const sign = (...answers: Answer[]) => signAllAnswers(answers, staff, !!isPinnedForm);
  return splitIntoSections(questionsAndAnswers).flatMap(({ header, questions }) => {
    const isInUse = !header?.repeatId || questions.some(isAnsweredByUser);
    return [...(header ? [header] : []), ...questions].flatMap(row => {
      const { answer, isDirty, isRequireUserSignOff, shouldHide } = row;
      if (!answer) return [];
      if (shouldHide) return signGivenAnswers(unsavedAnswer(row, form), author, !!isPinnedForm);
      if (isDirty || isPinnedForm) return sign(...unsavedAnswer(row, form));
      if (isRequireUserSignOff) return sign({ ...answer, isDirty: false, standing: answer.standing ?? 'shown' });
      return isInUse && isNeverSaved(row) ? sign({ ...answer, isDirty: false, standing: 'automatic' }) : [];
    });
  });
}

/** An untouched repeat holds nothing but its automatic dates. */
const isAnsweredByUser = ({ answer, answerType }: QuestionAndAnswer) =>
  !!answer && (!isDateOrTimeQuestion(answerType) || !answer.useSystemTime);

const isNeverSaved = ({ answer, answerType }: QuestionAndAnswer) =>
  !answer?.answerId && (isDateOrTimeQuestion(answerType) || isEquipmentListQuestion(answerType));

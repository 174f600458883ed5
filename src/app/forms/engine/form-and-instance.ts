import { hasSameFields } from '../../store/has-same-fields';
import {
  changedPartsOf,
  hasArrived,
  isGivenAfter,
  mergeAnswer,
  signatureOf,
  versionOf,
  versionsBefore,
  withChanges,
} from './answer-merge';
import type { Answer, Form, FormAndInstance, FormInstance, QuestionAndAnswer } from './form';
import { isActualQuestion, isEmptied, isOwnRepeat } from './form-logic';
import type { WorkOfOthers } from './form-merge';
import { isSameInstance } from './instance-identity';
import { makeRoom, withOthersRepeats } from './others-repeats';
import { questionKey, rowKey, rowKeyOfAnswer, sectionAround, withSectionsShown } from './question-rows';

/** The form with its instance; without one, a form that is due and not started. */
export function createFormAndInstance(
  form: Form,
  instance: FormInstance | null,
  isPreStartForm = false,
): FormAndInstance {
  const slot: FormAndInstance = {
    form,
    questionsAndAnswers: form.questions,
    isDirty: false,
    numAnsweredQuestions: 0,
    numMandatoryQuestions: 0,
    isPreStartForm,
    openedFromAdHocPage: false,
  };
  // the score is shown once, after the save that brought it
  return instance
    ? Object.assign({}, instance, slot, {
        isPinnedForm: instance.pinnedInstance,
        answers: undefined,
        showScore: false,
        isCompletedByOthers: false,
      })
    : slot;
}

/** The instance of an open form, without its answers. */
export function instanceOf(open: FormAndInstance): FormInstance {
  const {
    form,
    questionsAndAnswers: _rows,
    isDirty: _isDirty,
    numAnsweredQuestions: _answered,
    numMandatoryQuestions: _mandatory,
    isPinnedForm: _isPinned,
    isPreStartForm: _isPreStart,
    openedFromAdHocPage: isAdHoc,
    showCorrectAnswers: _showsAnswers,
    showScore: _showsScore,
    hasUnsignedChanges: _hasUnsignedChanges,
    whenOpened: _whenOpened,
    ...instance
  } = open;
  return { ...instance, formId: form.formId, localId: instance.localId!, isAdHoc };
}

/** The open form with a row that the user has just answered, which also makes its section repeatable. */
export function withAnsweredRow(
  open: FormAndInstance,
  answered: QuestionAndAnswer,
  seen?: Answer | null,
): FormAndInstance {
  const rows = [...open.questionsAndAnswers];
  const key = rowKey(answered);
  let place = rows.findIndex(row => rowKey(row) === key);
  if (place < 0) {
    // the item left the list while it was measured
    const last = answered.equipment ? rows.findLastIndex(row => questionKey(row) === questionKey(answered)) : -1;
    if (last < 0) return open;
    place = last + 1;
    rows.splice(place, 0, { ...answered, answer: null, isFormerItem: true });
  }
  rows[place] = { ...answered, answer: answered.answer && withChanges(rows[place], answered.answer, seen) };
  const { start } = sectionAround(rows, place);
  if (start >= 0) rows[start] = { ...rows[start], canBeRepeated: true, canBeDeleted: false };
  return { ...withRows(open, rows), isDirty: true };
}

/** The open form with other rows, counted again. */
export const withRows = (open: FormAndInstance, questionsAndAnswers: QuestionAndAnswer[]): FormAndInstance => ({
  ...open,
  ...withCounts(questionsAndAnswers),
});

const withCounts = (questionsAndAnswers: QuestionAndAnswer[]) => ({
  questionsAndAnswers,
  numAnsweredQuestions: calculateAnsweredQuestions(questionsAndAnswers),
  numMandatoryQuestions: calculateMandatoryQuestions(questionsAndAnswers),
});

/**
 * The open form after its instance was saved as it stood in `sent`; any other form stays as it is. It counts as changed,
 * so that the user can finish it.
 */
export function withSavedInstance(
  open: FormAndInstance,
  sent: FormAndInstance,
  instance: FormInstance,
  answersStillRequireSignOff: boolean,
): FormAndInstance {
  if (!isSameInstance(open, sent)) return open;
  const { answers, formId: _formId, ...saved } = instance;
  const changedSince = Object.entries(open).filter(([field, value]) => value !== sent[field as keyof FormAndInstance]);
  return {
    ...open,
    ...saved,
    ...Object.fromEntries(changedSince),
    // a note that was written meanwhile has not been signed with the former one
    ...(open.actionRequired === sent.actionRequired
      ? { blueNoteDirty: instance.blueNoteDirty, notesBefore: instance.notesBefore }
      : {
          blueNoteDirty: open.blueNoteDirty,
          notesBefore: [...(instance.notesBefore ?? []), instance.actionRequired ?? ''],
        }),
    ...withSavedAnswers(open, sent, answers ?? [], answer =>
      answersStillRequireSignOff ? isToBeSigned(answer) : !answer.lastModifiedByStaffId,
    ),
    showCorrectAnswers: instance.showScore,
    isPristinePinnedForm: false,
    isDirty: true,
  };
}

/** The same after somebody has signed the form, which does not count for what was changed meanwhile. */
export const withSignedInstance: typeof withSavedInstance = (open, sent, instance, answersStillRequireSignOff) => {
  const signed = withSavedInstance(open, sent, instance, answersStillRequireSignOff);
  const hasChangedSince = hasOtherAnswers(open, sent) || open.actionRequired !== sent.actionRequired;
  // whoever has left the form and opened it again meanwhile finds it as it was opened
  const isSameVisit = open.whenOpened === sent.whenOpened;
  return signed === open
    ? open
    : { ...signed, hasUnsignedChanges: hasChangedSince || (isSameVisit ? false : undefined) };
};

/** Nobody signs for a form in which all that they have entered gave way to the answers of others. */
export function leftToSign(open: FormAndInstance, sent: FormAndInstance, others?: WorkOfOthers): FormAndInstance {
  if (open.hasUnsignedChanges !== 'entered' || !isSameInstance(open, sent)) return open;
  const isDirty = (row: QuestionAndAnswer) => row.isDirty;
  const replaced = others?.replaced.filter(({ mine, theirs }) => !mergeAnswer(mine, theirs)) ?? [];
  const hasGivenWay = !!replaced.length && replaced.length === sent.questionsAndAnswers.filter(isDirty).length;
  if (hasGivenWay && open.questionsAndAnswers.some(isDirty)) return open;
  return { ...open, hasUnsignedChanges: hasGivenWay ? undefined : true };
}

/** The open form with what others have done to it; a note that was written here stays until it is saved. */
export const withNews = (open: FormAndInstance, news: FormInstance): FormAndInstance => {
  const renewed = {
    ...open,
    ...(!open.notesBefore && { actionRequired: news.actionRequired, blueNoteDirty: news.blueNoteDirty }),
    ...withSavedAnswers(open, open, news.answers ?? [], isToBeSigned),
  };
  return isSettledBy(news, renewed) ? { ...renewed, hasUnsignedChanges: undefined, leftOut: [] } : renewed;
};

/** Whether a colleague has finished the form since it was opened, and has signed for all that was entered here. */
const isSettledBy = ({ isComplete, whenLastModifiedInMobile }: FormInstance, open: FormAndInstance): boolean =>
  !!isComplete &&
  !open.leftOut &&
  !open.isSavedOffline &&
  !open.notesBefore &&
  !open.blueNoteDirty &&
  open.numAnsweredQuestions >= open.numMandatoryQuestions &&
  !open.questionsAndAnswers.some(
    ({ answer, isDirty, isRequireUserSignOff }) =>
      isDirty || isRequireUserSignOff || isGivenAfter(whenLastModifiedInMobile ?? 0, answer ?? undefined),
  );

/** Also what a colleague has not signed; one that was given here still lacks its signature, whoever signed the same. */
const isToBeSigned = ({ lastModifiedByStaffId, standing }: Answer) => standing === 'given' || !lastModifiedByStaffId;

export function withSavedAnswers(
  open: FormAndInstance,
  sent: FormAndInstance,
  answers: readonly Answer[],
  isToBeSigned: (answer: Answer) => boolean,
) {
  const saved = new Map(answers.map(answer => [rowKeyOfAnswer(answer), { ...answer, isDirty: false }]));
  const sentRows = new Map(sent.questionsAndAnswers.map(row => [rowKey(row), row]));
  const shown = makeRoom(open, answers).questionsAndAnswers;
  const shownKeys = new Set(shown.map(rowKey));
  const rows = withOthersRepeats(shown, answers).map(row => {
    const answer = saved.get(rowKey(row));
    if (!answer) return row;
    const sentRow = sentRows.get(rowKey(row));
    const marks = open.isRegisterCopy && {
      savedOver: versionsBefore(sentRow?.answer),
      whenTaken: (sentRow?.isDirty && sent.whenTaken) || sentRow?.answer?.whenTaken,
    };
    // what was sent under the number of a colleague's repeat has left it
    return !shownKeys.has(rowKey(row)) || isSent(row.answer, sentRow?.answer)
      ? { ...row, answer: { ...answer, ...marks }, isDirty: false, isRequireUserSignOff: isToBeSigned(answer) }
      : { ...row, answer: row.answer && { ...withRecords(row.answer, sentRow, answer), ...marks } };
  });
  // a colleague may have opened or closed a conditional section
  return withCounts(withSectionsShown(rows));
}

function hasOtherAnswers({ questionsAndAnswers: rows }: FormAndInstance, sent: FormAndInstance): boolean {
  if (rows === sent.questionsAndAnswers) return false;
  const answers = new Map(sent.questionsAndAnswers.map(row => [rowKey(row), row.answer]));
  return rows.some(row => !answers.has(rowKey(row)) || !isSent(row.answer, answers.get(rowKey(row))));
}

/** A repeat that was moved while it was saved has other records of the same answers. */
const isSent = (answer: Answer | null | undefined, sent: Answer | null | undefined) =>
  answer && sent ? hasSameFields(answer, sent) : !answer === !sent;

/**
 * An answer that was changed while its former value was saved: the server knows it now, and the files and the action
 * that were sent with it.
 */
function withRecords(answer: Answer, sentRow: QuestionAndAnswer | undefined, saved: Answer): Answer {
  const { answerId, attachments, bulletins, createBulletin } = saved;
  const sent = sentRow?.answer;
  const changedParts = changedPartsOf(sent, answer);
  // one that gave way to a colleague's is given up once more where it was changed since
  const isSettled = !!sent && !!sentRow.isDirty && (hasArrived(sent, saved) || !changedParts.length);
  return {
    ...answer,
    ...signatureOf(saved),
    answerId,
    attachments,
    bulletins,
    // nobody has seen yet what a colleague has made of the former note
    ...(isSettled && { changedParts, changedFrom: [{ ...versionOf(saved), notes: sent.notes }] }),
    createBulletin: sent?.createBulletin ? createBulletin : answer.createBulletin,
    tempAttachments: answer.tempAttachments?.filter(file => !sent?.tempAttachments?.includes(file)),
    duplicatedAttachmentsToSave: null,
  };
}

/** How many of the rows that the form needs are answered. */
export const calculateAnsweredQuestions = (rows: readonly QuestionAndAnswer[]): number =>
  rows.filter(
    (row, place) =>
      !!row.answer && isNeeded(row) && (isAnswered(row) || isOwnRepeat(row, rows[sectionAround(rows, place).start])),
  ).length;

export const isAnswered = ({ answer, isMandatory }: QuestionAndAnswer): boolean =>
  !!answer && !(isMandatory && isEmptied(answer));

/** How many rows the form needs to be complete. */
export const calculateMandatoryQuestions = (rows: readonly QuestionAndAnswer[]): number => rows.filter(isNeeded).length;

/** Mandatory questions and readings; none of a closed section. */
const isNeeded = (row: QuestionAndAnswer): boolean =>
  !row.shouldHide && !!row.isMandatory && (!!row.equipment || !!row.awaitsEquipment || isActualQuestion(row));

import { joinNotes } from '../../store/join-notes';
import { givesWay, isGivenAfter, mergeAnswer } from './answer-merge';
import { displayValueOf, isEquipmentAnswer, mergeAnswers } from './answers';
import { readHistory } from './audit-entry';
import { type AnswerSources, findEquipment } from './display-values';
import type { Answer, AuditEntry, FormInstance, Question } from './form';
import { rowKeyOfAnswer } from './question-rows';
import { withUnit } from './read-only-rows';

// Several people fill in the same form, each on their own device. What one of them did since they opened it is laid over
// what the server has by now, so that nobody undoes the work of another. What was opened is not kept for it: the marks on
// the answers (`answer-merge.ts`) and on the form (`notesBefore`, `isSignedHere`) tell what was done.

/** What whoever saved the form is told. */
export interface WorkOfOthers {
  /** Answers of this device that gave way to those of colleagues. */
  replaced: ReplacedAnswer[];
  /** What others answered asks for more, so that the form is not complete, as it was on this device. */
  hasOpenedQuestions: boolean;
}

export interface ReplacedAnswer {
  mine: Answer;
  theirs: Answer;
}

export interface MergedForm {
  /** With the answers to send, and no others. */
  instance: FormInstance;
  /** Unset where the server's record was not known. */
  others?: WorkOfOthers;
}

/** Tells whether a form is complete with these answers; nothing where that cannot be counted. */
export type Count = (answers: readonly Answer[]) => boolean | undefined;

export function mergeForm(
  mine: FormInstance,
  theirs: FormInstance,
  questions: readonly Question[] = [],
  isComplete: Count = () => undefined,
): MergedForm {
  const held = new Map(theirs.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  const answers = (mine.answers ?? []).filter(({ isFromServer }) => !isFromServer);
  const heldOf = (answer: Answer) => held.get(rowKeyOfAnswer(answer));
  const questionOf = (answer: Answer) => questions.find(({ questionId }) => questionId === answer.questionId);
  const sent = answers.flatMap(answer => mergeAnswer(answer, heldOf(answer), questionOf(answer)) ?? []);
  const instance = { ...mine, ...mergeFields(mine, theirs), answers: sent };
  // whoever signs has seen that the form is done; the save of an answer leaves that to them
  if (mine.isSignedHere) {
    instance.isComplete = isComplete(mergeAnswers(theirs.answers ?? [], sent)) ?? mine.isComplete;
  }
  return {
    instance: { ...instance, ...mergeNames(mine, theirs, instance) },
    others: {
      replaced: answers.flatMap(mine => {
        const theirs = heldOf(mine);
        return theirs && givesWay(mine, theirs) ? { mine, theirs } : [];
      }),
      hasOpenedQuestions: !!mine.isSignedHere && !!mine.isComplete && !instance.isComplete,
    },
  };
}

/** What the user should know of them; nothing when they have not met. */
export function describeOthers(
  { replaced, hasOpenedQuestions }: WorkOfOthers,
  questions: readonly Question[],
  sources: AnswerSources,
): string {
  const lines = replaced.map(({ mine, theirs }) => {
    const question = questions.find(({ questionId }) => questionId === mine.questionId);
    const item = isEquipmentAnswer(mine) && findEquipment(sources.equipment, Number(mine.answerText))?.name;
    const name = [item, question?.questionText ?? 'A question'].filter(Boolean).join(' - ');
    const [stands, gaveWay] = [theirs, mine].map(answer => textOf(answer, sources, question));
    const note = mine.changedParts?.includes('notes') && mine.notes ? ` (${mine.notes})` : '';
    return `${name}\n${theirs.staffName || 'A colleague'}: ${stands}\nEntered here: ${gaveWay}${note}`;
  });
  return [
    ...(lines.length
      ? [
          'Others have answered meanwhile, and their answers stay:',
          ...lines,
          'If one of them is wrong, answer that question again.',
        ]
      : []),
    ...(hasOpenedQuestions ? ['Answers of others have opened more questions, so this form is not complete yet.'] : []),
  ].join('\n\n');
}

function textOf(answer: Answer, sources: AnswerSources, question?: Question): string {
  const value = withUnit(displayValueOf(answer, question, sources), answer);
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  return String((Array.isArray(value) ? value[0] : value) ?? '') || 'no answer';
}

/** What belongs to the form as a whole. */
function mergeFields(mine: FormInstance, theirs: FormInstance): Partial<FormInstance> {
  return {
    formInstanceId: theirs.formInstanceId,
    ...originOf(theirs.whenCreatedInMobile ? theirs : mine),
    ...(theirs.siteId && theirs.siteId !== mine.siteId && { siteId: theirs.siteId, siteName: theirs.siteName }),
    ...mergeNote(mine, theirs),
    // what comes from no form page, as a check-out does, can only complete it
    isComplete: (mine.isSignedHere !== false && mine.isComplete) || theirs.isComplete,
    workflowContainerId: theirs.workflowContainerId ?? mine.workflowContainerId,
    workflowName: theirs.workflowName ?? mine.workflowName,
    workflowNumber: theirs.workflowNumber ?? mine.workflowNumber,
    numberPrefix: theirs.numberPrefix ?? mine.numberPrefix,
    hasBlueNoteInAnswers: theirs.hasBlueNoteInAnswers || mine.hasBlueNoteInAnswers,
    hasActionInAnswers: theirs.hasActionInAnswers || mine.hasActionInAnswers,
    saveHistory: mergeHistory(mine, theirs),
  };
}

/** A form that has joined a colleague's is still theirs on the server. */
const originOf = ({ answerDate, localId, whenCreatedInMobile }: FormInstance) => ({
  answerDate,
  localId,
  whenCreatedInMobile,
});

/** Who began the form, and who signed it last: the name and the moment of that belong together. */
function mergeNames(mine: FormInstance, theirs: FormInstance, merged: FormInstance): Partial<FormInstance> {
  const { lastModifiedByStaffId } = theirs;
  const whenSigned = whenSignedLast(theirs);
  const [first] = readHistory(theirs);
  // a new form that goes on with what a colleague has begun
  const isJoined = !mine.formInstanceId && !!first && first.deviceId !== readHistory(mine).at(-1)?.deviceId;
  // one that waited on a phone may have been signed before
  const isLater = !mine.isSavedOffline || (mine.whenLastModifiedInMobile ?? 0) > whenSigned;
  const isFinishedAnew = mine.isSignedHere && isLater && addsToFinish(mine, theirs, merged);
  const staysFinished = theirs.isComplete && merged.isComplete && !isFinishedAnew;
  // also where the half that had waited completes it
  const staysSigned = staysFinished || (!isLater && !mine.isComplete);
  return {
    createdByStaffId: theirs.createdByStaffId || (isJoined && !merged.isComplete ? null : mine.createdByStaffId),
    ...(lastModifiedByStaffId && (staysSigned || mine.isSignedHere === false) && { lastModifiedByStaffId }),
    ...(whenSigned && staysSigned && { whenLastModifiedInMobile: whenSigned }),
  };
}

/** An answer that is added to a draft moves the moment of the form, but not the name of whoever signed it. */
function whenSignedLast({ isComplete, lastModifiedByStaffId: signer, ...form }: FormInstance): number {
  const whenSaved = form.whenLastModifiedInMobile ?? 0;
  if (isComplete) return whenSaved;
  if (!signer) return 0;
  const answers = form.answers ?? [];
  const own = answers.filter(({ lastModifiedByStaffId }) => lastModifiedByStaffId === signer);
  const whenAnswered = Math.max(0, ...own.map(({ whenLastModifiedInMobile }) => whenLastModifiedInMobile ?? 0));
  return answers.some(answer => isGivenAfter(whenAnswered, answer)) ? whenAnswered : whenSaved;
}

/**
 * Whether somebody who signs a finished form has answered or noted something since, or has seen that it was finished.
 * Nobody finishes it by the initials that were missing under their older answers.
 */
function addsToFinish(mine: FormInstance, theirs: FormInstance, merged: FormInstance): boolean {
  const isSince = (answer: Answer) => isGivenAfter(theirs.whenLastModifiedInMobile ?? 0, answer);
  // what was signed as it was given is there already
  const isOwn = ({ lastModifiedByStaffId }: Answer) => lastModifiedByStaffId === mine.lastModifiedByStaffId;
  return (
    !!merged.answers?.some(isSince) ||
    !!theirs.answers?.some(answer => isOwn(answer) && isSince(answer)) ||
    (merged.actionRequired || '') !== (theirs.actionRequired || '') ||
    (!!mine.leftOut && !mine.answers?.some(({ standing }) => standing === 'given'))
  );
}

/** A signed note ends with when and by whom. */
export const NOTE_STAMP = / \| \d\d \d\d \d{4} \d\d:\d\d.*$/s;

const withoutStamp = (note: string) => note.replace(NOTE_STAMP, '');

function mergeNote(mine: FormInstance, theirs: FormInstance): Pick<FormInstance, 'actionRequired' | 'blueNoteDirty'> {
  const { actionRequired, blueNoteDirty, notesBefore } = mine;
  const theirNote = theirs.actionRequired ?? '';
  const text = withoutStamp(theirNote);
  const isOnlySignedHere = !notesBefore && !!actionRequired?.startsWith(`${theirNote} | `);
  const isReplacedHere = notesBefore?.some(before => withoutStamp(before) === text);
  if (isOnlySignedHere || isReplacedHere) return { actionRequired, blueNoteDirty };
  const note = withoutStamp(actionRequired ?? '');
  if (!notesBefore || !note) return { actionRequired: theirs.actionRequired, blueNoteDirty: theirs.blueNoteDirty };
  const both = joinNotes(withoutStamp(notesBefore[0] ?? ''), note, text);
  return { actionRequired: both + actionRequired!.slice(note.length), blueNoteDirty };
}

function mergeHistory(mine: FormInstance, theirs: FormInstance): string {
  const known = readHistory(theirs);
  const isKnown = (entry: AuditEntry) =>
    known.some(({ whenSent, deviceId }) => whenSent === entry.whenSent && deviceId === entry.deviceId);
  return JSON.stringify([...known, ...readHistory(mine).filter(entry => !isKnown(entry))]);
}

/** As it is sent: the marks are for this device alone. */
export const withoutMarks = ({
  duePeriod: _period,
  followOn: _followOn,
  isCompletedByOthers: _isCompleted,
  isNewest: _isNewest,
  isRegisterCopy: _isCopy,
  isSignedHere: _isSigned,
  joinedInstanceId: _joined,
  leftOut: _leftOut,
  notesBefore: _notes,
  answers,
  ...instance
}: FormInstance): FormInstance => ({
  ...instance,
  answers: answers?.map(
    ({
      changedParts: _parts,
      changedFrom: _changedFrom,
      isFromServer: _isFromServer,
      savedOver: _savedOver,
      standing: _standing,
      whenTaken: _whenTaken,
      attachments,
      ...answer
    }) => ({
      ...answer,
      attachments: attachments?.map(({ isAddedHere: _isAdded, ...file }) => file),
    }),
  ),
});

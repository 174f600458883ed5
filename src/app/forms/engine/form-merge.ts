import { Configuration } from '../../store/configuration';
import { joinNotes } from '../../store/join-notes';
import type { TemperatureProfileValue } from '../answers/temperature-profile';
import { mergeAnswers } from './answers';
import { readHistory } from './audit-entry';
import { parsed } from './display-values';
import type {
  Answer,
  AnswerAttachment,
  AnswerPart,
  AuditEntry,
  FormInstance,
  Question,
  QuestionAndAnswer,
} from './form';
import { reasonIsRequiredForGivenAnswer } from './form-logic';
import { rowKeyOfAnswer } from './question-rows';

// Several people fill in the same form, each on their own device. What one of them did since they opened it is laid over
// what the server has by now, so that nobody undoes the work of another. What was opened is not kept for it: the marks on
// the answers (`standing`, `changedParts`) and on the form (`notesBefore`, `isSignedHere`) tell what was done.

/** What the user is told after a signed save. */
export interface WorkOfOthers {
  /** Their answers that stand where this device showed another value. */
  answers: Answer[];
  /** What they answered asks for more, so that the form is not complete, as it was on this device. */
  hasOpenedQuestions: boolean;
}

export interface MergedForm {
  /** With the answers to send, and no others. */
  instance: FormInstance;
  /** Unset where the server's record was not known. */
  others?: WorkOfOthers;
}

/** Tells whether a form is complete with these answers; nothing where that cannot be counted. */
export type Count = (answers: readonly Answer[]) => boolean | undefined;

export function mergeForm(mine: FormInstance, theirs: FormInstance, isComplete: Count = () => undefined): MergedForm {
  const held = new Map(theirs.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  const answers = (mine.answers ?? []).filter(({ isFromServer }) => !isFromServer);
  const heldOf = (answer: Answer) => held.get(rowKeyOfAnswer(answer));
  const isToBeSigned = ({ standing }: Answer) => standing === 'given' || standing === 'shown';
  const sent = answers.flatMap(answer => mergeAnswer(answer, heldOf(answer)) ?? []);
  const instance = { ...mine, ...mergeFields(mine, theirs), answers: sent };
  // whoever signs has seen that the form is done; the save of an answer leaves that to them
  if (mine.isSignedHere) {
    instance.isComplete = isComplete(mergeAnswers(theirs.answers ?? [], sent)) ?? mine.isComplete;
  }
  return {
    instance,
    others: {
      answers: answers.filter(isToBeSigned).flatMap(answer => {
        const other = heldOf(answer);
        return other && !hasSameValue(answer, other) ? other : [];
      }),
      hasOpenedQuestions: !!mine.isSignedHere && !!mine.isComplete && !instance.isComplete,
    },
  };
}

/** What the user should know of them; nothing when they have not met. */
export function describeOthers({ answers, hasOpenedQuestions }: WorkOfOthers, questions: readonly Question[]): string {
  const texts = new Map(questions.map(({ questionId, questionText }) => [questionId, questionText]));
  const list = answers.map(
    ({ questionId, staffName }) => `${texts.get(questionId) ?? 'a question'} (${staffName || 'a colleague'})`,
  );
  return [
    ...(list.length ? [`Others have answered differently meanwhile. Their answers stand: ${list.join(', ')}.`] : []),
    ...(hasOpenedQuestions ? ['Answers of others have opened more questions, so this form is not complete yet.'] : []),
  ].join('\n\n');
}

/** Nothing where the server's answer stays as it is. */
export function mergeAnswer(mine: Answer, theirs: Answer | undefined): Answer | undefined {
  switch (mine.standing) {
    case 'automatic':
      return theirs ? undefined : mine;
    case 'given':
      if (!theirs) return mine;
      return hasSameValue(mine, theirs) ? signedAs(mine, theirs) : undefined;
    case 'shown': {
      const isAsShown = theirs && hasSameValue(mine, theirs) && isSameText(mine.notes, theirs.notes);
      return isAsShown && !theirs.lastModifiedByStaffId ? signedAs(mine, theirs) : undefined;
    }
    default:
      return theirs ? changeAnswer(theirs, mine) : mine;
  }
}

/** The server's answer with the parts that were changed here. */
function changeAnswer(theirs: Answer, mine: Answer): Answer {
  const isChanged = (part: AnswerPart) => !mine.changedParts || mine.changedParts.includes(part);
  const merged = {
    ...theirs,
    ...mine,
    ...valueOf(isChanged('value') ? mine : theirs),
    answerId: theirs.answerId,
    createdByStaffId: theirs.createdByStaffId || mine.createdByStaffId,
    attachments: mergeFiles(mine, theirs),
  };
  // the reason for a value that no longer stands says nothing about the new one
  const isObsolete = reasonIsRequiredForGivenAnswer(theirs) && !reasonIsRequiredForGivenAnswer(merged);
  return { ...merged, notes: isChanged('notes') ? mine.notes : isObsolete ? '' : theirs.notes };
}

/** The server's, less what was removed here, and what was added here. */
function mergeFiles(mine: Answer, theirs: Answer): Answer['attachments'] {
  const removed = new Set(mine.attachmentToDelete?.map(({ attachmentId }) => attachmentId));
  const isKept = ({ attachmentId }: AnswerAttachment) => !attachmentId || !removed.has(attachmentId);
  // a photo may have arrived twice where no reply came back: what is here counts
  if (isFromHere(theirs, mine)) return mine.attachments?.filter(isKept);
  const held = theirs.attachments ?? [];
  const known = new Set(held.map(({ attachmentId }) => attachmentId));
  const isAdded = ({ attachmentId, isAddedHere }: AnswerAttachment) =>
    // an answer without marks does not tell them from those that it had before
    !attachmentId || (!known.has(attachmentId) && (isAddedHere || !mine.changedParts));
  return [...held, ...(mine.attachments ?? []).filter(isAdded)].filter(isKept);
}

/** Whether nobody else has changed the server's answer since this device knew it. */
export const isFromHere = (
  { whenLastModifiedInMobile: when }: Answer,
  { earlierMoments, whenLastModifiedInMobile }: Answer,
): boolean => !!when && (when === whenLastModifiedInMobile || !!earlierMoments?.includes(when));

/**
 * The answers with the files that others have added to them: they are kept with them, so that whatever becomes of the
 * reply, they are known when the answer is sent again.
 */
export function withOthersFiles(answers: readonly Answer[], theirs: readonly Answer[]): Answer[] {
  const held = new Map(theirs.map(answer => [rowKeyOfAnswer(answer), answer]));
  return answers.map(answer => {
    const other = answer.standing || answer.isFromServer ? undefined : held.get(rowKeyOfAnswer(answer));
    const files = other?.attachments?.length ? mergeFiles(answer, other) : undefined;
    return files && files.length !== (answer.attachments?.length ?? 0) ? { ...answer, attachments: files } : answer;
  });
}

const signedAs = (
  { createdByStaffId, lastModifiedByStaffId, staffInitials, staffName, isDirty }: Answer,
  theirs: Answer,
): Answer => ({
  ...theirs,
  createdByStaffId: theirs.createdByStaffId || createdByStaffId,
  lastModifiedByStaffId,
  staffInitials,
  staffName,
  isDirty,
});

/** Marks what was changed of an answer on its page, with what of it had not been saved before. */
export function withChanges({ answer: former, isDirty }: QuestionAndAnswer, answer: Answer): Answer {
  const changed = { ...answer, standing: undefined, changedParts: changedPartsOf(former, answer) };
  if (!former) return changed;
  return isDirty ? withFormerChanges(former, changed) : { ...changed, earlierMoments: momentsOf(former).slice(-1) };
}

/** An answer with the changes that wait already: they have not reached the server, whatever was done with it since. */
export function withFormerChanges(waiting: Answer | undefined, answer: Answer): Answer {
  if (!waiting || waiting.standing || waiting.isFromServer) return answer;
  const since = answer.standing ? [] : answer.changedParts;
  const moments = [...new Set([...momentsOf(waiting), ...(answer.earlierMoments ?? [])])];
  return {
    ...answer,
    standing: undefined,
    changedParts: waiting.changedParts && since && [...new Set([...waiting.changedParts, ...since])],
    earlierMoments: moments.length ? moments : undefined,
    attachmentToDelete: mergeRemoved(waiting.attachmentToDelete, answer.attachmentToDelete),
  };
}

const momentsOf = ({ earlierMoments, whenLastModifiedInMobile: when }: Answer) => [
  ...(earlierMoments ?? []),
  ...(when ? [when] : []),
];

const mergeRemoved = (...lists: Answer['attachmentToDelete'][]): Answer['attachmentToDelete'] =>
  lists.some(list => list?.length)
    ? [...new Map(lists.flatMap(list => list ?? []).map(file => [file.attachmentId ?? file, file])).values()]
    : lists.at(-1);

/** An answer that was given again as it was counts as given. */
export function changedPartsOf(former: Answer | null | undefined, answer: Answer): AnswerPart[] {
  const hasNewValue =
    !former ||
    !hasSameValue(former, answer) ||
    !isSameText(former.answerText, answer.answerText) ||
    !former.useSystemTime !== !answer.useSystemTime;
  const hasNewNote = !isSameText(former?.notes, answer.notes);
  const hasNewFiles = countChangedFiles(former) !== countChangedFiles(answer);
  const isGivenAgain = !hasNewNote && !hasNewFiles && !answer.createBulletin;
  return [...(hasNewValue || isGivenAgain ? ['value' as const] : []), ...(hasNewNote ? ['notes' as const] : [])];
}

const countChangedFiles = (answer: Answer | null | undefined) =>
  (answer?.tempAttachments?.length ?? 0) + (answer?.attachmentToDelete?.length ?? 0);

const valueOf = ({
  answerNumeric,
  answerText,
  displayValue,
  signature,
  unitName,
  unitSymbol,
  useSystemTime,
}: Answer) => ({ answerNumeric, answerText, displayValue, signature, unitName, unitSymbol, useSystemTime });

export function hasSameValue(one: Answer, other: Answer): boolean {
  return (
    isSameText(one.answerNumeric, other.answerNumeric) &&
    isSameText(textOf(one), textOf(other)) &&
    isSameText(one.signature, other.signature) &&
    isSameText(one.unitName, other.unitName) &&
    isSameText(one.unitSymbol, other.unitSymbol)
  );
}

/** The server adds readings to a temperature profile while it runs. */
const textOf = ({ answerText, answerTypeIdentifier }: Answer) =>
  answerText && answerTypeIdentifier === Configuration.TEMP_PROFILE_ANSWER_TYPE
    ? parsed<TemperatureProfileValue>(answerText, profile => String(profile.profileStartTime))
    : answerText;

type Text = string | number | null | undefined;
const isSameText = (one: Text, other: Text) => String(one ?? '') === String(other ?? '');

/** What belongs to the form as a whole. */
function mergeFields(mine: FormInstance, theirs: FormInstance): Partial<FormInstance> {
  return {
    formInstanceId: theirs.formInstanceId,
    ...mergeNote(mine, theirs),
    // what comes from no form page, as a check-out does, can only complete it
    isComplete: (mine.isSignedHere !== false && mine.isComplete) || theirs.isComplete,
    createdByStaffId: theirs.createdByStaffId || mine.createdByStaffId,
    lastModifiedByStaffId: (mine.isSignedHere === false && theirs.lastModifiedByStaffId) || mine.lastModifiedByStaffId,
    workflowContainerId: theirs.workflowContainerId ?? mine.workflowContainerId,
    workflowName: theirs.workflowName ?? mine.workflowName,
    workflowNumber: theirs.workflowNumber ?? mine.workflowNumber,
    numberPrefix: theirs.numberPrefix ?? mine.numberPrefix,
    hasBlueNoteInAnswers: theirs.hasBlueNoteInAnswers || mine.hasBlueNoteInAnswers,
    hasActionInAnswers: theirs.hasActionInAnswers || mine.hasActionInAnswers,
    saveHistory: mergeHistory(mine, theirs),
  };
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
  isCompletedByOthers: _isCompleted,
  isSignedHere: _isSigned,
  leftOut: _leftOut,
  notesBefore: _notes,
  answers,
  ...instance
}: FormInstance): FormInstance => ({
  ...instance,
  answers: answers?.map(
    ({
      changedParts: _parts,
      earlierMoments: _moments,
      isFromServer: _isFromServer,
      standing: _standing,
      attachments,
      ...answer
    }) => ({
      ...answer,
      attachments: attachments?.map(({ isAddedHere: _isAdded, ...file }) => file),
    }),
  ),
});

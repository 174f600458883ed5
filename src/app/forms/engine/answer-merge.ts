import { joinNotes } from '../../store/join-notes';
import type {
  Answer,
  AnswerAttachment,
  AnswerPart,
  TempAttachment,
  AnswerVersion,
  Question,
  QuestionAndAnswer,
} from './form';
import { reasonIsRequiredForGivenAnswer } from './form-logic';
import { isSameStamp } from './instance-identity';
import { rowKeyOfAnswer } from './question-rows';
import { joinReadings, textToCompare, withProfileReadings } from './temperature-merge';

// Nobody changes what they have not seen. An answer that is changed here remembers what its user saw before
// (`changedFrom`) and what of it they changed (`changedParts`). Where the server has something else by then, a colleague
// has given it: it stands, and what was added here is added to it.

const SECOND = 1000;
/** A save reads the form before, so whoever answers later than this has seen what it holds. */
export const SAVE_LIMIT = 20 * SECOND;

/** What is to be sent of an answer; nothing where the server's stays as it is. */
export function mergeAnswer(mine: Answer, theirs: Answer | undefined, question?: Question): Answer | undefined {
  const merged = mergeParts(mine, theirs, question);
  return theirs ? withProfileReadings(merged, mine, theirs) : merged;
}

function mergeParts(mine: Answer, theirs: Answer | undefined, question?: Question): Answer | undefined {
  switch (mine.standing) {
    case 'automatic':
    case 'copied':
      return theirs ? undefined : mine;
    case 'given':
      if (!theirs) return mine;
      return hasSameValue(mine, theirs) ? signedAs(mine, theirs) : undefined;
    case 'shown': {
      const isAsShown = theirs && hasSameValue(mine, theirs) && isSameText(mine.notes, theirs.notes);
      return isAsShown && !theirs.lastModifiedByStaffId ? signedAs(mine, theirs) : undefined;
    }
    default: {
      if (!theirs) return mine;
      if (!isNews(theirs, mine)) return changeAnswer(theirs, mine);
      const joined = isChanged(mine, 'value') && joinReadings(mine, theirs, question);
      return joined ? changeAnswer(theirs, joined) : addTo(theirs, mine);
    }
  }
}

/** Whether the value on this device is given up for the server's. */
export function givesWay(mine: Answer, theirs: Answer): boolean {
  if (isLeftBehind(mine) || hasSameValue(mine, theirs) || joinReadings(mine, theirs)) return false;
  return (
    mine.standing === 'given' ||
    mine.standing === 'shown' ||
    (!mine.standing && isChanged(mine, 'value') && isNews(theirs, mine))
  );
}

/** Nobody has emptied what a moved repeat has left behind. */
const isLeftBehind = (answer: Answer) => !answer.whenLastModifiedInMobile && isNothing(answer);

/** Whether a colleague has given the server's value, which was not known here when the answer was changed. */
function isNews(theirs: Answer, mine: Answer): boolean {
  // what comes without the mark, as a check-out does, is asked of nobody else
  if (!mine.changedFrom || theirs.useSystemTime) return false;
  return !hasArrived(mine, theirs) && !mine.changedFrom.some(known => isStill(known, theirs));
}

/**
 * Whether a colleague who had not seen this answer has written over it, in their copy of the register: with what the server
 * had before it took this one, or with their own.
 */
export const isUndone = (mine: Answer, theirs: Answer): boolean =>
  !hasStayed(mine, theirs) &&
  (isOneOf(versionsBefore(mine), theirs) ||
    (!!mine.savedOver?.length && isLeftBehind(theirs)) ||
    (!!mine.whenTaken && isGivenJustBefore(mine.whenTaken, theirs)));

/** Or without a moment. What seems to be older comes from a phone whose clock is behind. */
const isGivenJustBefore = (moment: number, { whenLastModifiedInMobile: when }: Answer) =>
  !when || (when <= moment && when > moment - SAVE_LIMIT);

/** Whether the value is on the server as it was given here. */
export const hasArrived = (mine: Answer, theirs: Answer) => hasSameValue(mine, theirs) && isSameMoment(mine, theirs);

/** A new moment tells that somebody has given the same value again, unless something was added to it then. */
function isStill(known: AnswerVersion, theirs: Answer): boolean {
  const { additions, notes } = versionOf(theirs);
  const isAddedTo = isSameText(known.notes, notes)
    ? !isSameList(known.additions, additions)
    : // another reason makes it another answer
      !reasonIsRequiredForGivenAnswer(theirs);
  return hasSameValue(known, theirs) && (isSameMoment(known, theirs) || isAddedTo);
}

/** Nobody gives the same value twice in a second, and a server may not keep the milliseconds, or no moment at all. */
const isSameMoment = ({ whenLastModifiedInMobile: one }: Moment, { whenLastModifiedInMobile: other }: Moment) =>
  !one || !other || Math.abs(one - other) < SECOND;

/** The value of a colleague keeps its note and its signature. */
function addTo(theirs: Answer, mine: Answer): Answer | undefined {
  const isAgreed = hasSameValue(mine, theirs);
  const signed =
    isAgreed && !theirs.lastModifiedByStaffId && mine.lastModifiedByStaffId ? signedAs(mine, theirs) : theirs;
  const merged = {
    ...withChangesOf(mine, theirs, theirs),
    ...signatureOf(signed),
    // a note that explains another value would be a riddle there
    notes: isChanged(mine, 'notes') && !givesWay(mine, theirs) ? joinedNote(mine, theirs) : theirs.notes,
  };
  const hasMore =
    mine.createBulletin || !isSameText(merged.notes, theirs.notes) || !isSameList(idsOf(merged), idsOf(theirs));
  if (hasMore) return merged;
  return signed === theirs ? undefined : signed;
}

/** The server's answer with the parts that were changed here. */
function changeAnswer(theirs: Answer, mine: Answer): Answer {
  const given = isChanged(mine, 'value') ? mine : theirs;
  const merged = {
    ...withChangesOf(mine, theirs, given),
    ...signatureOf(given.lastModifiedByStaffId ? given : mine),
  };
  // the reason for a value that no longer stands says nothing about the new one
  const isObsolete = reasonIsRequiredForGivenAnswer(theirs) && !reasonIsRequiredForGivenAnswer(merged);
  if (!isChanged(mine, 'notes')) return { ...merged, notes: isObsolete ? '' : theirs.notes };
  return { ...merged, notes: isObsolete ? mine.notes : joinedNote(mine, theirs) };
}

const isChanged = ({ changedParts }: Answer, part: AnswerPart) => !changedParts || changedParts.includes(part);

const withChangesOf = (mine: Answer, theirs: Answer, value: Answer): Answer => ({
  ...theirs,
  ...mine,
  ...valueOf(value),
  answerId: theirs.answerId,
  createdByStaffId: theirs.createdByStaffId || mine.createdByStaffId,
  attachments: mergeFiles(mine, theirs),
});

function joinedNote({ changedFrom, notes }: Answer, theirs: Answer): Answer['notes'] {
  const known = changedFrom?.map(version => version.notes ?? '');
  const theirNote = theirs.notes ?? '';
  return !known || known.includes(theirNote) ? notes : joinNotes(known[0], notes ?? '', theirNote);
}

/** The server's, less what was removed here, and what was added here. */
function mergeFiles(mine: Answer, theirs: Answer): Answer['attachments'] {
  const isKept = (file: AnswerAttachment) => !mine.attachmentToDelete?.some(removed => isSameFile(file, removed));
  // a photo may have arrived twice where no reply came back: what is here counts
  if (isFromHere(theirs, mine)) return mine.attachments?.filter(isKept);
  const held = theirs.attachments ?? [];
  const isAdded = (file: AnswerAttachment) =>
    // an answer without marks does not tell them from those that it had before
    !held.some(other => isSameFile(file, other)) && (!file.attachmentId || file.isAddedHere || !mine.changedParts);
  return [...held, ...(mine.attachments ?? []).filter(isAdded)].filter(isKept);
}

/** By its record, its name on the server, its place on the device or the copy that a browser holds. */
export const isSameFile = (one: AnswerAttachment & TempAttachment, other: AnswerAttachment & TempAttachment): boolean =>
  (['attachmentId', 'fileName', 'value', 'file'] as const).some(field => !!one[field] && one[field] === other[field]);

/** Whether nobody else has touched the server's answer since this device knew it. */
export const isFromHere = (theirs: Answer, mine: Answer): boolean => isOneOf([mine, ...versionsBefore(mine)], theirs);

const isOneOf = (versions: readonly Moment[], { whenLastModifiedInMobile: when }: Moment): boolean =>
  !!when && versions.some(({ whenLastModifiedInMobile: known }) => !!known && isSameStamp(when, known));

/** By the clock of whoever gave it. */
export const isGivenAfter = (moment: number, answer: Answer | undefined) =>
  (answer?.whenLastModifiedInMobile ?? 0) > moment;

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

const signedAs = (mine: Answer, theirs: Answer): Answer => ({
  ...theirs,
  ...signatureOf(mine),
  createdByStaffId: theirs.createdByStaffId || mine.createdByStaffId,
  isDirty: mine.isDirty,
});

export const signatureOf = ({ lastModifiedByStaffId, staffInitials, staffName }: Answer) => ({
  lastModifiedByStaffId,
  staffInitials,
  staffName,
});

/** Marks what was changed of an answer on its page, and what the user saw there before; news may have come since. */
export function withChanges(
  { answer: former, isDirty }: QuestionAndAnswer,
  answer: Answer,
  seen: Answer | null | undefined = former,
): Answer {
  const changed = {
    ...answer,
    standing: undefined,
    changedParts: changedPartsOf(former, answer),
    changedFrom: [versionOf(seen)],
    // what waited on the phone may have gone up since
    savedOver: versionsBefore(former),
  };
  return former && isDirty ? withFormerChanges(former, changed) : changed;
}

/** An answer with the changes that wait already: they have not reached the server, whatever was done with it since. */
export function withFormerChanges(waiting: Answer | undefined, answer: Answer): Answer {
  if (!waiting || waiting.standing || waiting.isFromServer) return answer;
  const since = answer.standing ? [] : answer.changedParts;
  const { changedFrom, changedParts } = waiting;
  return {
    ...answer,
    standing: undefined,
    changedParts: changedParts && since && [...new Set([...changedParts, ...since])],
    changedFrom: changedFrom && withoutDoubles([...changedFrom, versionOf(waiting), ...(answer.changedFrom ?? [])]),
    attachmentToDelete: mergeRemoved(
      waiting.attachmentToDelete,
      answer.attachmentToDelete,
      removedSince(waiting, answer),
    ),
  };
}

const withoutDoubles = (versions: AnswerVersion[]) => [
  ...new Map(versions.map(version => [version.whenLastModifiedInMobile, version])).values(),
];

/** A file that has gone up while it was removed here is only known by its record there. */
const removedSince = ({ attachments: waiting }: Answer, { attachments }: Answer) =>
  waiting?.filter(file => file.attachmentId && file.isAddedHere && !attachments?.some(kept => isSameFile(file, kept)));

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

type Value = Omit<AnswerVersion, 'additions'>;
type Moment = Pick<Answer, 'whenLastModifiedInMobile'>;

const idsOf = ({ attachments }: Answer) => (attachments ?? []).flatMap(({ attachmentId }) => attachmentId ?? []);

/** What the server had, or may have had, before it took the answer. */
export const versionsBefore = (answer: Answer | null | undefined): AnswerVersion[] =>
  withoutDoubles([...(answer?.savedOver ?? []), ...(answer?.changedFrom ?? [])]);

/** Nothing, where there was no answer. */
export function versionOf(answer: Answer | null | undefined): AnswerVersion {
  const actions = answer?.bulletins?.flatMap(({ bulletinId }) => bulletinId ?? []) ?? [];
  return {
    answerNumeric: answer?.answerNumeric,
    answerText: answer?.answerText,
    answerTypeIdentifier: answer?.answerTypeIdentifier,
    notes: answer?.notes,
    signature: answer?.signature,
    standing: answer?.standing,
    unitName: answer?.unitName,
    unitSymbol: answer?.unitSymbol,
    whenLastModifiedInMobile: answer?.whenLastModifiedInMobile,
    additions: answer ? [...idsOf(answer), ...actions] : [],
  };
}

export function hasSameValue(one: Value, other: Value): boolean {
  return (
    isSameText(one.answerNumeric, other.answerNumeric) &&
    isSameText(textToCompare(one), textToCompare(other)) &&
    isSameText(one.signature, other.signature) &&
    isSameText(one.unitName, other.unitName) &&
    isSameText(one.unitSymbol, other.unitSymbol)
  );
}

export const isNothing = (version: Value) => hasSameValue(version, versionOf(null));

/** Whether the server's answer says all that this one does. */
export const isThere = (answer: Answer, held: Answer | undefined) =>
  !!held && saysTheSame(answer, held) && (answer.attachments?.length ?? 0) === (held.attachments?.length ?? 0);

/** The same for one that was sent: others may have added photos since. */
export const hasStayed = (answer: Answer, held: Answer | undefined) =>
  !!held &&
  saysTheSame(answer, held) &&
  // whoever finds a scaffold as it was has looked at it, and signed for that, too
  (isSameMoment(answer, held) || isGivenAfter(answer.whenLastModifiedInMobile!, held)) &&
  (!answer.lastModifiedByStaffId || !!held.lastModifiedByStaffId) &&
  (answer.attachments ?? []).every(file => held.attachments?.some(other => isSameFile(file, other)));

const saysTheSame = (answer: Answer, held: Answer) =>
  hasSameValue(answer, held) &&
  isSameText(answer.notes, held.notes) &&
  isSameText(answer.correctAnswer, held.correctAnswer) &&
  isSameText(answer.lowerWarning, held.lowerWarning) &&
  isSameText(answer.upperWarning, held.upperWarning);

const isSameList = (one: readonly number[], other: readonly number[]) =>
  String(one.toSorted()) === String(other.toSorted());

type Text = string | number | null | undefined;
export const isSameText = (one: Text, other: Text) => String(one ?? '') === String(other ?? '');

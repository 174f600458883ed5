import {
  hasArrived as isAsGiven,
  hasSameValue,
  isFromHere,
  isGivenAfter,
  isNothing,
  SAVE_LIMIT,
  versionsBefore,
} from './answer-merge';
import type { Answer, Form, FormAndInstance, FormInstance, QuestionAndAnswer } from './form';
import { isHeaderQuestion, splitIntoSections } from './form-logic';
import { rowKeyOfAnswer, sectionAround, withSectionsShown } from './question-rows';

/** A repeat that takes another number, since somebody else has added one under the same. */
export interface MovedRepeat {
  questionIds: number[];
  from: number;
  to: number;
}

/** What tells whose a repeat is, beside its answers. */
interface Origin {
  /** Those of the form's page, also where it has closed. */
  rows?: readonly QuestionAndAnswer[];
  isRegisterCopy?: boolean | null;
  /** Whether what the server has under the number of a repeat that was never saved is the same one. */
  isOwn?: (theirs: readonly Answer[], mine: readonly Answer[]) => boolean;
}

/**
 * The repeats of this device that are new and whose numbers the server has from somebody else; each moves to the next
 * number that is free on both sides. So does one that was added on this page, and saved, before a colleague who had not
 * seen it wrote theirs over it.
 */
export function findMovedRepeats(
  form: Form,
  mine: readonly Answer[],
  theirs: readonly Answer[],
  { rows = [], isRegisterCopy, isOwn = hasArrived }: Origin = {},
): MovedRepeat[] {
  return groupsOf(form).flatMap(questionIds => {
    const inGroup = ({ questionId, repeatId }: InRepeat) => !!repeatId && questionIds.includes(questionId);
    // a date that the app has filled in makes a colleague's repeat nobody's own
    const own = mine.filter(answer => inGroup(answer) && (!answer.useSystemTime || answer.answerId));
    if (!own.length) return [];
    const others = theirs.filter(inGroup);
    // also those that are still empty
    const taken = new Set([...own, ...others, ...rows.filter(inGroup)].map(({ repeatId }) => repeatId ?? 0));
    return [...new Set(own.map(({ repeatId }) => repeatId))]
      .sort((one, other) => one - other)
      .flatMap(from => {
        const ofRepeat = ({ repeatId }: InRepeat) => repeatId === from;
        const repeat = own.filter(ofRepeat);
        // nor is it a repeat by itself: it may have been saved with this one, a moment ago
        const theirRepeat = others.filter(answer => ofRepeat(answer) && !answer.useSystemTime);
        const isKnown = repeat.some(answer => answer.answerId || isFromRegister(answer));
        // the page of a form knows; a register's copy is also followed once its page has closed
        const isAddedHere =
          (isRegisterCopy && isBegunHere(repeat)) || rows.some(row => row.addedAs && ofRepeat(row) && inGroup(row));
        if (!theirRepeat.length || (isKnown && !isAddedHere)) return [];
        if (isKnown ? !isReplaced(theirRepeat, repeat) : isOwn(theirRepeat, repeat)) return [];
        const to = Math.max(...taken) + 1;
        taken.add(to);
        return { questionIds, from, to };
      });
  });
}

/** The answers of a fresh copy have no ids yet. */
const isFromRegister = ({ changedFrom, standing }: Answer) =>
  standing === 'copied' || !!changedFrom?.[0]?.whenLastModifiedInMobile;

/** After a lost reply the server has this device's own repeat. Two people may have begun one in the same second. */
const hasArrived = (theirs: readonly Answer[], mine: readonly Answer[]) =>
  theirs.some(answer =>
    mine.some(
      own =>
        own.questionId === answer.questionId &&
        isFromHere(answer, own) &&
        [own, ...versionsBefore(own)].some(known => hasSameValue(known, answer)),
    ),
  );

/** It tells whose a repeat is: a colleague may have answered another question of it since. */
function firstAnswer(repeat: readonly Answer[]): Answer {
  const saved = repeat.filter(({ answerId, useSystemTime }) => answerId && !useSystemTime);
  return (saved.length ? saved : repeat).reduce((first, answer) =>
    whenFirstGiven(answer) < whenFirstGiven(first) ? answer : first,
  );
}

const whenFirstGiven = (answer: Answer) =>
  Math.min(...[answer, ...versionsBefore(answer)].flatMap(({ whenLastModifiedInMobile: when }) => when || []));

/** Whether the server had nothing there before. What a moved repeat has left behind is nobody's. */
function isBegunHere(repeat: readonly Answer[]): boolean {
  const first = firstAnswer(repeat);
  const [before] = versionsBefore(first);
  return !!first.whenLastModifiedInMobile && !!before && isNothing(before);
}

function isReplaced(theirs: readonly Answer[], mine: readonly Answer[]): boolean {
  const first = firstAnswer(mine);
  const held = findSameRow(theirs, first);
  return held ? isOthers(held, [first], whenFirstGiven(first) + SAVE_LIMIT) : !hasArrived(theirs, mine);
}

/**
 * The repeats that this device has sent and a colleague has written over: both have read the form before the other one's
 * was there, and took the same number.
 */
export const findOverwrittenRepeats = (
  form: Form,
  { answers, isRegisterCopy }: FormInstance,
  theirs: readonly Answer[],
  whenArrived: number,
): MovedRepeat[] =>
  findMovedRepeats(form, answers ?? [], theirs, {
    isRegisterCopy,
    isOwn: (repeat, mine) => !repeat.some(answer => isOthers(answer, mine, whenArrived)),
  });

function isOthers(answer: Answer, repeat: readonly Answer[], whenArrived: number): boolean {
  const mine = findSameRow(repeat, answer);
  if (!mine) return false;
  const { createdByStaffId: author } = answer;
  if (author && mine.createdByStaffId) return author !== mine.createdByStaffId;
  return !isFromHere(answer, mine) && !isGivenAfter(whenArrived, answer);
}

/** A category of equipment has an answer for each item. */
const findSameRow = (answers: readonly Answer[], answer: Answer) =>
  answers.find(other => rowKeyOfAnswer(other) === rowKeyOfAnswer(answer));

/** Questions that are repeated together: those of a section, or one by itself. */
const groupsOf = ({ questions }: Form): number[][] =>
  splitIntoSections(questions.toSorted((one, other) => one.sequence - other.sequence)).flatMap(section => {
    const isRepeated = !!section.header?.allowMultipleAnswers;
    const ids = [...(section.header ? [section.header] : []), ...section.questions].map(({ questionId }) => questionId);
    return isRepeated ? [ids] : ids.map(id => [id]);
  });

type InRepeat = Pick<Answer, 'questionId'> & { repeatId?: number | null };

export const findMove = ({ questionId, repeatId }: InRepeat, moved: readonly MovedRepeat[]) =>
  moved.find(({ questionIds, from }) => from === repeatId && questionIds.includes(questionId));

function move<Item extends InRepeat>(item: Item, moved: readonly MovedRepeat[]): Item {
  const repeat = findMove(item, moved);
  // the record of a saved answer is that of whoever has its number now
  return repeat ? { ...item, repeatId: repeat.to, answerId: undefined } : item;
}

export const moveAnswers = (answers: readonly Answer[], moved: readonly MovedRepeat[]): Answer[] =>
  answers.map(answer => move(answer, moved));

/** The answers to send: a repeat that was saved before it moved goes up whole. */
export function moveUnsaved(
  answers: readonly Answer[],
  all: readonly Answer[],
  theirs: readonly Answer[],
  moved: readonly MovedRepeat[],
): Answer[] {
  const saved = all.filter(answer => answer.answerId && findMove(answer, moved));
  const rows = new Set(saved.length ? answers.map(rowKeyOfAnswer) : []);
  const others = saved.filter(answer => !rows.has(rowKeyOfAnswer(answer)));
  return [...moveAnswers([...answers, ...others], moved), ...leftBehind(saved, theirs)];
}

/** What stays of repeats that have moved, among the answers of whoever has their number now. */
export const leftBehind = (left: readonly Answer[], theirs: readonly Answer[]): Answer[] =>
  left.flatMap(mine => {
    const row = rowKeyOfAnswer(mine);
    // the copy of a register still holds what the newest one lacks
    const held = theirs.find(answer => rowKeyOfAnswer(answer) === row) ?? { ...mine, standing: 'copied' as const };
    if (!isAsGiven(mine, held)) return [];
    return {
      ...held,
      answerText: '',
      answerNumeric: null,
      displayValue: '',
      signature: null,
      notes: '',
      attachments: [],
      createdByStaffId: null,
      whenLastModifiedInMobile: null,
    };
  });

export const withMovedRepeats = (open: FormAndInstance, moved: readonly MovedRepeat[]): FormAndInstance => ({
  ...open,
  questionsAndAnswers: open.questionsAndAnswers.map(row => {
    const placed = move(row, moved);
    if (placed === row || !row.answer) return placed;
    return { ...placed, isDirty: row.isDirty || !!row.answer.answerId, answer: move(row.answer, moved) };
  }),
});

/**
 * The form with room for the repeats of others: one that was added on this page, and is still empty, leaves its number to
 * theirs, since whoever fills it in means another.
 */
export function makeRoom(open: FormAndInstance, answers: readonly Answer[]): FormAndInstance {
  const { form, questionsAndAnswers: rows } = open;
  const addedRows = rows.filter(({ addedAs }) => addedAs);
  if (!addedRows.length) return open;
  const moved = groupsOf(form).flatMap(questionIds => {
    const inGroup = ({ questionId, repeatId }: InRepeat) => !!repeatId && questionIds.includes(questionId);
    const repeatsOf = (items: readonly InRepeat[]) => new Set(items.filter(inGroup).map(({ repeatId }) => repeatId!));
    const added = repeatsOf(addedRows);
    if (!added.size) return [];
    // a date that the app has filled in makes no repeat
    const given = (list: readonly Answer[]) => repeatsOf(list.filter(({ useSystemTime }) => !useSystemTime));
    const filled = given(rows.flatMap(({ answer }) => answer ?? []));
    const theirs = given(answers);
    const last = Math.max(...repeatsOf(rows), ...theirs);
    return [...added]
      .filter(from => theirs.has(from) && !filled.has(from))
      .map((from, index) => ({ questionIds, from, to: last + 1 + index }));
  });
  return moved.length ? withMovedRepeats(open, moved) : open;
}

/** The rows with those of the repeats that others have added. */
export function withOthersRepeats(
  rows: readonly QuestionAndAnswer[],
  answers: readonly Answer[],
): readonly QuestionAndAnswer[] {
  const known = new Set(rows.map(({ questionId, repeatId }) => `${questionId}-${repeatId || 0}`));
  const added = answers.filter(({ questionId, repeatId }) => repeatId > 0 && !known.has(`${questionId}-${repeatId}`));
  const all = added.reduce(addRepeat, rows);
  return all === rows ? rows : withSectionsShown(all);
}

/** Unanswered, in its place by number. */
function addRepeat(rows: readonly QuestionAndAnswer[], { questionId, repeatId }: Answer): readonly QuestionAndAnswer[] {
  const isAsked = (row: QuestionAndAnswer) => row.questionId === questionId;
  const first = rows.findIndex(isAsked);
  // an answer before this one may have brought the whole section
  if (first < 0 || rows.some(row => isAsked(row) && row.repeatId === repeatId)) return rows;
  const { start, end } = sectionAround(rows, first);
  const header = rows[start]?.allowMultipleAnswers ? rows[start] : undefined;
  const isHead = (row: QuestionAndAnswer) => row.questionId === (header?.questionId ?? questionId);
  const model = header
    ? rows.slice(start, end)
    : rows.filter(row => isAsked(row) && (row.repeatId || 0) === (rows[first].repeatId || 0));
  const former = rows.findLastIndex(row => isHead(row) && (row.repeatId || 0) < repeatId);
  const place = header ? sectionAround(rows, former).end : former + 1;
  const isLast = !rows.some(row => isHead(row) && (row.repeatId || 0) > repeatId);
  const copy = model
    .filter(({ isFormerItem }) => !isFormerItem)
    .map(row => ({
      ...row,
      repeatId,
      isMandatory: row.isMandatory || row.wasLeftOut,
      wasLeftOut: false,
      addedAs: null,
      lastRepeat: isHead(row) ? isLast : row.lastRepeat,
      answer: null,
      isDirty: false,
      isRequireUserSignOff: false,
      ...(isHeaderQuestion(row.answerType) && { canBeRepeated: true, canBeDeleted: false }),
    }));
  return [
    ...rows.slice(0, place).map(row => (isLast && isHead(row) && row.lastRepeat ? { ...row, lastRepeat: false } : row)),
    ...copy,
    ...rows.slice(place),
  ];
}

import { Configuration } from '../../store/configuration';
import { answerNow, isAnsweredAutomatically } from './automatic-answers';
import type { QuestionAndAnswer } from './form';
import { isHeaderQuestion, isOwnRepeat, splitIntoSections } from './form-logic';
import { rowKey, sectionAround, withSectionsShown } from './question-rows';

type Rows = readonly QuestionAndAnswer[];

/** The rows with an unanswered copy of one of them after it. */
export function repeatQuestion(rows: Rows, question: QuestionAndAnswer): QuestionAndAnswer[] {
  const place = findPlace(rows, question);
  const row = rows[place];
  // a second tap would make the same repeat again
  if (!row?.lastRepeat) return [...rows];
  return rows.toSpliced(place, 1, { ...row, lastRepeat: false }, nextRepeat(row, freeNumber(rows, row)));
}

export interface SectionRepeat {
  selectedDate: string | null;
  /** Times are left for the user to enter. */
  preventAutoTimeAnswers: boolean;
  formCategory: string | null | undefined;
}

/** The rows with an unanswered copy of a section after it; it can be deleted until something in it is answered. */
export function repeatSection(rows: Rows, section: QuestionAndAnswer, settings: SectionRepeat): QuestionAndAnswer[] {
  const place = findPlace(rows, section);
  const header = rows[place];
  if (!header?.lastRepeat) return [...rows];
  const { end } = sectionAround(rows, place);
  const number = freeNumber(rows, header);
  const copy: QuestionAndAnswer[] = [
    { ...nextRepeat(header, number), canBeRepeated: false, canBeDeleted: true },
    ...rows
      .slice(place + 1, end)
      .filter(({ isFormerItem }) => !isFormerItem)
      .map(row => withStartingValue(nextRepeat(row, number), row, settings)),
  ];
  return withSectionsShown([
    ...rows.slice(0, place),
    { ...header, lastRepeat: false },
    ...rows.slice(place + 1, end),
    ...copy,
    ...rows.slice(end),
  ]);
}

/** The repeat before it is the last one again. */
export function deleteSection(rows: Rows, section: QuestionAndAnswer): QuestionAndAnswer[] {
  const place = findPlace(rows, section);
  if (place < 0) return [...rows];
  const former = rows.findLastIndex((row, index) => index < place && row.questionId === section.questionId);
  return rows
    .map((row, index) => (index === former ? { ...row, lastRepeat: true } : row))
    .toSpliced(place, sectionAround(rows, place).end - place);
}

/** The headers of repeats that were added and hold no answer of the user's yet. */
export const emptyRepeats = (rows: Rows) =>
  rows.filter(({ answerType, canBeDeleted }) => isHeaderQuestion(answerType) && canBeDeleted);

/** The rows without those repeats, and without the last ones of single questions that have no answer. */
export const withoutEmptyRepeats = (rows: Rows): QuestionAndAnswer[] =>
  splitIntoSections(emptyRepeats(rows).reduce(deleteSection, [...rows])).flatMap(({ header, questions }) => {
    const kept = new Set<string>();
    const left = questions.toReversed().flatMap(row => {
      const key = rowKey({ ...row, repeatId: 0 });
      if (kept.has(key)) return row;
      if (!row.answer && isOwnRepeat(row, header)) return [];
      kept.add(key);
      return row.lastRepeat ? row : { ...row, lastRepeat: true };
    });
    return [...(header ? [header] : []), ...left.reverse()];
  });

function findPlace(rows: Rows, row: QuestionAndAnswer): number {
  const key = rowKey(row);
  return rows.findIndex(other => rowKey(other) === key);
}

let rowsAdded = 0;

/** A repeat that gave its number to a colleague's stands before lower ones. */
const freeNumber = (rows: Rows, { questionId }: QuestionAndAnswer) =>
  Math.max(...rows.filter(row => row.questionId === questionId).map(({ repeatId }) => repeatId ?? 0)) + 1;

const nextRepeat = (row: QuestionAndAnswer, repeatId: number): QuestionAndAnswer => ({
  ...row,
  isMandatory: row.isMandatory || row.wasLeftOut,
  wasLeftOut: false,
  repeatId,
  addedAs: (rowsAdded += 1),
  lastRepeat: true,
  answer: null,
  isDirty: false,
  isRequireUserSignOff: false,
});

/** A date is taken over from the former repeat, a time is the present one. */
function withStartingValue(
  row: QuestionAndAnswer,
  { answer: former }: QuestionAndAnswer,
  { selectedDate, preventAutoTimeAnswers, formCategory }: SectionRepeat,
): QuestionAndAnswer {
  if (!isAnsweredAutomatically(row) || formCategory === Configuration.CHECK_IN_OUT_TYPE) return row;
  const isDate = row.answerType === Configuration.DATE_ANSWER_TYPE;
  if (preventAutoTimeAnswers && !isDate) return { ...row, prompt: 'Enter time' };
  const answer = answerNow(row, selectedDate);
  if (!isDate || !former) return { ...row, answer };
  const { answerNumeric, displayValue, unitName, unitSymbol } = former;
  return { ...row, answer: { ...answer, answerNumeric, displayValue, unitName, unitSymbol } };
}

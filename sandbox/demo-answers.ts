import type { Answer, Question } from '../src/app/forms/engine/form';
import type { User } from '../src/app/signin/user';

type Value = Partial<Answer>;
const text = (answerText: string) => (): Value => ({ answerText });
const moment = (_: Question, __: User, when: number): Value => ({ answerNumeric: when });

/** A line drawn with a finger. */
const signature = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 40"><path d="M8 30c14-34 20-22 14-4s14-22 20-8 8 8 16-4 14 12 24 0 16 8 30-6" fill="none" stroke="#234" stroke-width="2"/></svg>',
)}`;

/** What a careful person answers, by answer type; the other types stay unanswered. */
const values: Record<string, (question: Question, author: User, when: number) => Value> = {
  'Yes/No': text('Yes'),
  'Yes/No/NA': text('Yes'),
  'Yes/No + Reason': text('Yes'),
  'OK/NA': text('OK'),
  CheckBox: () => ({ answerNumeric: 1 }),
  CSH: () => ({ answerText: 'No', answerNumeric: 0 }),
  Date: moment,
  Time: moment,
  'Date/Time': moment,
  'Star Rating (1-5)': ({ questionId }) => ({ answerNumeric: 3 + (questionId % 3) }),
  'Risk Matrix': text('3|2'),
  'Multi-Choice': ({ answerChoices }) => ({ answerText: answerChoices!.split('|')[0] }),
  'Multi-Choice - Multi Select': ({ answerChoices }) => ({ answerText: answerChoices!.split('|', 2).join('|') }),
  'Short Text': text('Level 2, north side'),
  'Multiline Text': text('Nothing out of the ordinary.'),
  'Phone Number': text('+64 9 555 0134'),
  Barcode: text('DN-204815'),
  'Signature Capture': () => ({ signature }),
  'Staff List - Select From': (_, { firstName, lastName, staffId }) => ({
    answerText: `${firstName} ${lastName}`,
    answerNumeric: staffId,
  }),
  'Multi-select from Staff': (_, { staffId }) => ({ answerText: String(staffId) }),
  BTR: () => ({ answerText: JSON.stringify({ resourceName: 'Roast chicken', values: [{ value: 78.4 }] }) }),
  Numeric: ({ lowerWarning, upperWarning, unitName, unitSymbol, questionId }, _, when) => ({
    answerNumeric: numberWithin(lowerWarning, upperWarning, (questionId + Math.floor(when / 60_000)) % 10),
    unitName,
    unitSymbol,
  }),
};

/** A tenth of the way or more into the limits, one digit after the point. */
function numberWithin(lower: number | null | undefined, upper: number | null | undefined, tenths: number): number {
  const from = lower ?? (upper === null || upper === undefined ? 10 : upper - 4);
  const to = upper ?? from + 20;
  return Math.round((from + ((to - from) * (tenths + 0.5)) / 10) * 10) / 10;
}

export function demoAnswer(question: Question, author: User, when: number): Omit<Answer, 'answerId'> | null {
  const value = values[question.answerType]?.(question, author, when);
  return value
    ? {
        questionId: question.questionId,
        repeatId: 0,
        answerTypeIdentifier: question.answerType,
        answerTypeId: question.answerTypeId,
        isMandatory: question.isMandatory,
        ...value,
        staffInitials: author.firstName[0] + author.lastName[0],
        staffName: `${author.firstName} ${author.lastName}`,
        createdByStaffId: author.staffId,
        lastModifiedByStaffId: author.staffId,
        whenLastModifiedInMobile: when,
      }
    : null;
}

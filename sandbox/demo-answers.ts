import type { Equipment } from '../src/app/equipment/equipment';
import type { Answer, Question } from '../src/app/forms/engine/form';
import type { User } from '../src/app/signin/user';

/** Somebody who answers, and what the organisation has to choose from. */
export interface Answering {
  author: User;
  when: number;
  equipments: Equipment[];
  supplier: { id: number; name: string };
  foodItem?: { resourceId: number; name: string };
}

type Value = Partial<Answer>;
const text = (answerText: string) => (): Value => ({ answerText });
const moment = (_: Question, { when }: Answering): Value => ({ answerNumeric: when });

/** Written with a finger. */
const signature = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 40"><path d="M8 30c14-34 20-22 14-4s14-22 20-8 8 8 16-4 14 12 24 0 16 8 30-6" fill="none" stroke="#234" stroke-width="2"/></svg>',
)}`;

/** What a careful person answers, by answer type; questions of other types stay unanswered. */
const values: Record<string, (question: Question, answering: Answering) => Value | Value[]> = {
  'Yes/No': text('Yes'),
  'Yes/No/NA': text('Yes'),
  'Yes/No + Reason': text('Yes'),
  'No/Yes + Reason': text('No'),
  'NA/Yes/No + Reason': text('Yes'),
  'NA/No/Yes + Reason': text('No'),
  'OK/NA': text('OK'),
  CheckBox: () => ({ answerNumeric: 1 }),
  // every section is open, so all its questions count
  CSH: ({ conditionalAnswerType, correctAnswer }) =>
    conditionalAnswerType === 'CheckBox' ? { answerText: 'Yes', answerNumeric: 1 } : { answerText: correctAnswer },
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
  'QR Code': text('EQ-0002'),
  Address: text('18 Quay Street, Auckland'),
  'Email Address': text('office@example.com'),
  URL: text('https://www.example.com/rules'),
  'Hazards/Risks - Select From': text('#v2|0:Open edge|0:Wet floor'),
  'Action Control Measures - Select From': text('#v2|0:Barrier put up'),
  'Signature Capture': () => ({ signature }),
  'Staff List - Select From': (_, { author }) => ({ answerText: nameOf(author), answerNumeric: author.staffId }),
  'Multi-select from Staff': (_, { author }) => ({ answerText: String(author.staffId) }),
  'Supplier List - Select From': (_, { supplier }) => ({ answerText: supplier.name, answerNumeric: supplier.id }),
  'Food Items - Select From': (_, { foodItem }) => ({
    answerText: foodItem?.name,
    answerNumeric: foodItem?.resourceId,
  }),
  'Plant List - Select From': (_, { equipments: [item] }) => ({ answerText: item.name, answerNumeric: item.plantId }),
  'Equipment Category': ({ categoryId, advancedSettings }, { equipments, when }) =>
    equipments
      .filter(
        item =>
          advancedSettings !== 'isSequence' &&
          item.plantCategoryId === categoryId &&
          item.status !== 'outOfService' &&
          !item.sensorActive,
      )
      // a category of the largest register has more than anybody reads in a day
      .slice(0, 5)
      .map(({ plantId, entityLimit }) => ({
        answerText: String(plantId),
        answerNumeric: numberWithin(entityLimit, plantId + when),
        unitName: entityLimit?.unitName,
        unitSymbol: entityLimit?.unitSymbol,
      })),
  BTR: (_, { foodItem, when }) => ({
    answerText: JSON.stringify({
      model: 'TempTest 7C21',
      resourceId: foodItem?.resourceId ?? -1,
      resourceName: foodItem?.name ?? 'Soup of the day',
      serialNumber: 'TempTest',
      values: [{ date: when, value: '78.4' }],
    }),
    unitName: 'Celsius',
    unitSymbol: '°C',
  }),
  Numeric: (question, { when }) => ({
    answerNumeric: numberWithin(question, question.questionId + when),
    unitName: question.unitName,
    unitSymbol: question.unitSymbol,
  }),
};

const nameOf = ({ firstName, lastName }: User) => `${firstName} ${lastName}`;

/** A number that raises no warning, with one digit after the point. */
function numberWithin(limits: Pick<Question, 'lowerWarning' | 'upperWarning'> | null | undefined, seed: number) {
  const upper = limits?.upperWarning ?? (limits?.lowerWarning ?? 10) + 20;
  const lower = limits?.lowerWarning ?? upper - 4;
  return Math.round((lower + ((upper - lower) * ((seed % 9) + 1)) / 10) * 10) / 10;
}

export function demoAnswers(question: Question, answering: Answering): Omit<Answer, 'answerId'>[] {
  const { author, when } = answering;
  return [values[question.answerType]?.(question, answering) ?? []].flat().map(value => ({
    questionId: question.questionId,
    repeatId: 0,
    answerTypeIdentifier: question.answerType,
    answerTypeId: question.answerTypeId,
    isMandatory: question.isMandatory,
    ...value,
    staffInitials: author.firstName[0] + author.lastName[0],
    staffName: nameOf(author),
    createdByStaffId: author.staffId,
    lastModifiedByStaffId: author.staffId,
    whenLastModifiedInMobile: when,
  }));
}

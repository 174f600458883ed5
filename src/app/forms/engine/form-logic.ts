import type { Equipment } from '../../equipment/equipment';
import type { FormCategory } from '../../signin/organisation';
import { Configuration } from '../../store/configuration';
import { groupBy } from '../../store/group-by';
import { answerTypeOf } from './answer-types';
import type { Answer, BulletinCreation, Form, FormInstance, Question, QuestionAndAnswer, TaskToCreate } from './form';

type TypeName = string | null | undefined;

/** Which answer types share a way of being answered, stored or shown. */
export const isDateOrTimeQuestion = (type: TypeName) => answerTypeOf(type).kind === 'moment';
export const isHeaderQuestion = (type: TypeName) => answerTypeOf(type).kind === 'header';
export const isTextQuestion = (type: TypeName) => answerTypeOf(type).kind === 'text';
export const isSelectFromListQuestion = (type: TypeName) => answerTypeOf(type).kind === 'item';
export const isEquipmentListQuestion = (type: TypeName) => answerTypeOf(type).holds === 'equipment';
export const isACMQuestion = (type: TypeName) => answerTypeOf(type).holds === 'resources';
export const isMaintenanceValueQuestion = (type: TypeName) => answerTypeOf(type).holds === 'maintenance';
export const isEquipmentCategoryQuestion = (type: TypeName) => answerTypeOf(type).holds === 'reading';
export const isSelectHazardQuestion = (type: TypeName) => answerTypeOf(type).holds === 'hazards';
export const isLinkingToFI = (type: TypeName) => answerTypeOf(type).holds === 'linked form';
/** Its value is in `answerNumeric`. */
export const isNumericQuestion = (type: TypeName) => {
  const { holds } = answerTypeOf(type);
  return holds === 'number' || holds === 'reading';
};

/** What has to be checked is not done while its box is empty. */
export const isUnticked = ({ answerNumeric, answerTypeIdentifier }: Answer) =>
  answerTypeOf(answerTypeIdentifier).card === 'check box' && !(Number(answerNumeric) > 0);

/** Blanks are stored as an empty text. */
const isBlank = ({ answerText, answerTypeIdentifier: type }: Answer) =>
  (isTextQuestion(type) || type === Configuration.MULTILINE_TEXT_ANSWER_TYPE) && answerText?.trim() === '';

/** An answer that was taken back, so that a mandatory question is still to be answered. */
export const isEmptied = (answer: Answer) => isUnticked(answer) || isBlank(answer);

/** Whether one question was repeated, not its section; nobody can remove the repeat again, so it may be left empty. */
export const isOwnRepeat = ({ repeatId }: { repeatId?: number | null }, header?: QuestionAndAnswer) =>
  !!repeatId && !header?.repeatId;

/** A header asks for nothing, a category of equipment for one reading of each item. */
export const isActualQuestion = ({ answerType }: Pick<Question, 'answerType'>) => {
  const { kind } = answerTypeOf(answerType);
  return kind !== 'header' && kind !== 'no question';
};

/** It delivers its readings by itself, so nobody is asked for them. */
export const isSensorDriven = ({ sensorActive, sensorId }: Equipment) => sensorActive === true && !!sensorId;

export const isOutOfService = ({ status }: Equipment) => status === 'outOfService';

/** What is out of service or was given up can be measured, but nobody has to. */
export const isInUse = ({ status }: Equipment) => status !== 'outOfService' && status !== 'archived';

/** What stands between the categories of a form: the form library joins them by "|", all others by commas. */
const BETWEEN_CATEGORIES = /([,|])/;

/** The categories of a form or an instance. Those that the organisation has are found first: a name may hold a comma. */
export const categoriesOf = (
  { formCategory }: { formCategory?: string | null },
  categories: FormCategory[] | null,
): string[] => (formCategory ? splitCategories(formCategory.split(BETWEEN_CATEGORIES), namesToFind(categories)) : []);

/** Takes and leaves out what stands between the names at every second place. */
function splitCategories(parts: readonly string[], names: readonly string[]): string[] {
  for (const name of names) {
    const length = name.split(BETWEEN_CATEGORIES).length;
    for (let start = 0; start + length <= parts.length; start += 2) {
      const end = start + length;
      if (parts.slice(start, end).join('').trim() !== name) continue;
      const [before, after] = [parts.slice(0, Math.max(0, start - 1)), parts.slice(end + 1)];
      return [...splitCategories(before, names), name, ...splitCategories(after, names)];
    }
  }
  return parts.filter((_, place) => place % 2 === 0).map(name => name.trim());
}

const longNames = new WeakMap<FormCategory[], string[]>();

/** Those that would be torn in two, the longest first; found once for each list. */
function namesToFind(categories: FormCategory[] | null): string[] {
  if (!categories) return [];
  let names = longNames.get(categories);
  if (!names) {
    names = categories.map(({ name }) => name.trim()).filter(name => BETWEEN_CATEGORIES.test(name));
    longNames.set(
      categories,
      names.sort((one, other) => other.length - one.length),
    );
  }
  return names;
}

/** Pairs of "key:value" joined by "|"; of equal keys the last one counts. */
export function parseAdvancedSettings(text: string | null | undefined): Record<string, string | undefined> {
  return Object.fromEntries(text ? text.split('|').map(pair => pair.split(':').slice(0, 2)) : []);
}

export function createNewAnswer({
  questionId,
  answerType,
  answerTypeId,
  isMandatory,
  repeatId,
}: QuestionAndAnswer): Answer {
  return {
    questionId,
    repeatId: repeatId ?? 0,
    answerTypeIdentifier: answerType,
    answerTypeId,
    isMandatory,
    useSystemTime: false,
  };
}

/** The choice of a question with a reason that has to be explained. */
export const reasonIsRequiredForGivenAnswer = ({ answerTypeIdentifier, answerText }: Answer) =>
  !!answerText && answerTypeOf(answerTypeIdentifier).reasonChoice === answerText;

/** The fields by which an answer or an instance asks the server for a task. */
export function setupBulletinCreation({
  message,
  selectedAdhoc,
  selectedResource,
  selectedStaff,
  selectedStaffName,
  bulletinLocalId: _localId,
  closedNote: _note,
  siteId: _siteId,
  ...fields
}: BulletinCreation): TaskToCreate {
  return {
    // these have the same names there
    ...fields,
    createBulletin: true,
    opensFormId: selectedAdhoc,
    opensResourceId: selectedResource,
    bulletinMessage: message,
    staffId: selectedStaff,
    staffName: selectedStaffName,
  };
}

/** The server keeps only so much of a list of choices. */
export function answerWillBecomeTooLong<Item>(
  chosen: readonly Item[] | null | undefined,
  textOf: (item: Item) => string,
  added: Item,
): boolean {
  const length = (chosen ?? []).map(textOf).join('|').length + textOf(added).length;
  return length >= Configuration.MAX_MULTI_SELECT_ANSWER_LENGTH;
}

/** Whether every mandatory question of the form has its answers, whatever a page hides of them. */
export function isFormInstanceComplete(
  answers: readonly Answer[] | null | undefined,
  form: Form | null,
  equipmentList: readonly Equipment[] | null,
): boolean {
  if (!answers || !form?.questions) return false;
  const byQuestion = groupBy(answers, ({ questionId }) => questionId);
  return splitIntoSections(form.questions).every(({ header, questions }) => {
    const mandatory = questions.filter(question => question.isMandatory);
    const given = mandatory.filter(isActualQuestion).map(({ questionId }) =>
      // an empty repeat is missing only where it is one of the whole section
      (byQuestion.get(questionId) ?? []).filter(
        answer => !answer.repeatId || header?.allowMultipleAnswers || !isEmptied(answer),
      ),
    );
    const needed = header ? Math.max(0, ...given.flat().map(({ repeatId }) => repeatId ?? 0)) + 1 : 1;
    return (
      given.every(answers => answers.filter(answer => !isEmptied(answer)).length >= needed) &&
      mandatory
        .filter(({ answerType }) => isEquipmentCategoryQuestion(answerType))
        .every(({ advancedSettings, questionId, categoryId }) => {
          // its id is that of a sequence, whose items are not known here
          if (advancedSettings === Configuration.EQUIPMENT_CATEGORY_SEQUENCE_SETTING) return false;
          const items = equipmentList?.filter(
            item => item.plantCategoryId === categoryId && isInUse(item) && !isSensorDriven(item),
          );
          const isRead = ({ plantId }: Equipment) =>
            answers.some(answer => answer.questionId === questionId && Number(answer.answerText) === plantId);
          return !!items?.every(isRead);
        })
    );
  });
}

export interface Section<Row> {
  /** Missing before the first one. */
  header?: Row;
  questions: Row[];
}

/** A section reaches from its header to the next one. */
export function splitIntoSections<Row extends Pick<Question, 'answerType'>>(rows: readonly Row[]): Section<Row>[] {
  const sections: Section<Row>[] = [{ questions: [] }];
  for (const row of rows) {
    if (isHeaderQuestion(row.answerType)) sections.push({ header: row, questions: [] });
    else sections.at(-1)!.questions.push(row);
  }
  return sections;
}

const PRIVATE_CATEGORIES = ['Incidents', 'Troubleshooting', 'Training', 'Check In'];

/** Open only to who wrote it, and to those who may see what others saved. */
export const isPrivate = ({ formCategory }: Pick<FormInstance, 'formCategory'>): boolean =>
  PRIVATE_CATEGORIES.some(category => formCategory?.includes(category));

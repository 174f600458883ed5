import type { Equipment, EquipmentSequence } from '../../equipment/equipment';
import { EquipmentUtil } from '../../equipment/equipment-util';
import { Configuration } from '../../store/configuration';
import { findBy } from '../../store/find-by';
import { answerTypeOf } from './answer-types';
import { historyOf, setupDisplayValueForAnswers } from './answers';
import { type AnswerSources, findEquipment } from './display-values';
import type { Answer, Form, FormAndInstance, Question, QuestionAndAnswer } from './form';
import {
  isEquipmentCategoryQuestion,
  isInUse,
  isSensorDriven,
  isUnticked,
  type Section,
  splitIntoSections,
} from './form-logic';
import { questionKey, rowKey, rowKeyOfAnswer, withSectionsShown } from './question-rows';

export interface QuestionListSources extends AnswerSources {
  equipmentSequences: readonly EquipmentSequence[] | null;
}

/**
 * The rows of a form, section by section: a repeated section once for each repeat, a repeated question once for each
 * answer, a category of equipment once for each item. Answers to questions that the form no longer asks have no row; a
 * reading keeps its own, whatever has become of the item, except in a fresh copy of a pinned form.
 */
export function buildQuestionList(
  form: Form,
  answers: readonly Answer[] | null | undefined,
  sources: QuestionListSources,
  isFreshCopy = false,
): QuestionAndAnswer[] {
  const questions = (form.questions ?? []).toSorted((one, other) => one.sequence - other.sequence);
  const byAge = (answers ?? [])
    .filter(answer => !!answer)
    .toSorted((one, other) => (one.answerId ?? 0) - (other.answerId ?? 0));
  const shown = new Map(
    setupDisplayValueForAnswers(byAge, questions, sources).map(answer => [rowKeyOfAnswer(answer), answer]),
  );
  const repeats = repeatsOf(byAge);
  const readings = isFreshCopy ? [] : byAge;
  const rows = splitIntoSections(questions)
    .flatMap(section => rowsOfSection(section, repeats, readings, sources))
    .map(row => withAnswer(row, shown.get(rowKey(row))));
  return withSectionsShown(withRepeatableSections(rows.filter(isListed)));
}

const isListed = ({ answer, isFormerItem }: QuestionAndAnswer) => !isFormerItem || !!answer;

/**
 * The rows of an open form by the equipment that is known now. Whatever was answered stays, but for what a fresh copy of
 * a pinned form brought along.
 */
export function renewEquipmentRows(open: FormAndInstance, sources: QuestionListSources): QuestionAndAnswer[] {
  const { form, isPristinePinnedForm, leftOut, questionsAndAnswers: rows } = open;
  const renewed = rows.flatMap((row, place) => {
    const { answerType, questionId } = row;
    const question =
      isEquipmentCategoryQuestion(answerType) && form.questions.find(one => one.questionId === questionId);
    if (!question) return row;
    if (rows[place - 1]?.questionId === questionId) return [];
    const end = rows.findIndex((other, index) => index > place && other.questionId !== questionId);
    const held = new Map(rows.slice(place, end < 0 ? undefined : end).map(other => [rowKey(other), other]));
    const answers = [...held.values()].flatMap(({ answer, isDirty }) =>
      answer && (isDirty || !isPristinePinnedForm) ? answer : [],
    );
    const repeats = new Map([...held.values()].map(other => [other.repeatId, other]));
    return expandEquipment(question, answers, sources).flatMap(item =>
      [...repeats.values()].map(model => {
        const { awaitsEquipment, categoryId, equipment, isFormerItem, isMandatory } = item;
        const former = held.get(rowKey({ ...model, equipment })) ?? {
          ...model,
          addedAs: null,
          answer: null,
          isDirty: false,
          isRequireUserSignOff: false,
        };
        return { ...former, awaitsEquipment, categoryId, equipment, isFormerItem, isMandatory };
      }),
    );
  });
  return withLeftOut(renewed.filter(isListed), leftOut);
}

const isReadingOrTick = ({ answerType }: Question) =>
  isEquipmentCategoryQuestion(answerType) || answerTypeOf(answerType).card === 'check box';

const isMissing = ({ answer }: QuestionAndAnswer) => !answer || isUnticked(answer);

/**
 * The readings and ticks that a form that is complete may go on without: what has been bought since was not there to be
 * measured. A section that is empty may have been opened or repeated since, and asks for all.
 */
export function findLeftOut(rows: readonly QuestionAndAnswer[]): string[] {
  const keys = splitIntoSections(rows).flatMap(({ header, questions }) => {
    const mayBeNew = !!header?.repeatId || header?.answerType === Configuration.CONDITIONAL_SECTION_HEADER;
    if (mayBeNew && !questions.some(({ answer }) => answer)) return [];
    return questions.filter(row => !row.shouldHide && isReadingOrTick(row) && (row.equipment || isMissing(row)));
  });
  return [...new Set(keys.map(questionKey))];
}

/** The same for a form that is opened: a tick that was taken away since somebody signed the form is asked for. */
export function findLeftOutBefore(rows: readonly QuestionAndAnswer[]): string[] {
  const takenAway = new Set(rows.filter(isTakenAway).map(questionKey));
  return findLeftOut(rows).filter(key => !takenAway.has(key));
}

/** Nobody has signed it as it is now, or it was signed at once and the box had been ticked. */
const isTakenAway = ({ answer }: QuestionAndAnswer) =>
  !!answer &&
  isUnticked(answer) &&
  (!answer.lastModifiedByStaffId || historyOf(answer).some(({ oldNumeric }) => Number(oldNumeric) > 0));

/** The rows without the need for what the form was completed without. */
export const withLeftOut = (
  rows: readonly QuestionAndAnswer[],
  leftOut: FormAndInstance['leftOut'],
): QuestionAndAnswer[] =>
  rows.map(row =>
    row.isMandatory && isReadingOrTick(row) && isMissing(row) && leftOut?.includes(questionKey(row))
      ? { ...row, isMandatory: false, wasLeftOut: true }
      : row,
  );

/** By question, the repeats beyond its first occurrence that have an answer. */
type Repeats = ReadonlyMap<number, ReadonlySet<number>>;

function repeatsOf(answers: readonly Answer[]): Repeats {
  const repeats = new Map<number, Set<number>>();
  for (const { questionId, repeatId } of answers) {
    if (repeatId > 0) repeats.set(questionId, (repeats.get(questionId) ?? new Set()).add(repeatId));
  }
  return repeats;
}

function rowsOfSection(
  { header, questions }: Section<Question>,
  repeats: Repeats,
  readings: readonly Answer[],
  sources: QuestionListSources,
): QuestionAndAnswer[] {
  const repeated = questions.filter(({ questionId }) => repeats.has(questionId));
  // a question that may be repeated by itself shares its numbers with its section
  const isSectionRepeated =
    !!header &&
    (repeats.has(header.questionId) ||
      repeated.some(({ allowMultipleAnswers }) => !allowMultipleAnswers) ||
      (!!header.allowMultipleAnswers && repeated.length > 1));
  const numbersOf = (...rows: Question[]) =>
    [...new Set([0, ...rows.flatMap(({ questionId }) => [...(repeats.get(questionId) ?? [])])])].sort((a, b) => a - b);
  const repeat = (question: QuestionAndAnswer, numbers: number[]) =>
    numbers.map((repeatId, place) => toRow(question, repeatId, place === numbers.length - 1));

  const items = questions.flatMap(question => expandEquipment(question, readings, sources));
  if (!isSectionRepeated) {
    return [...(header ? [toRow(header, 0, true)] : []), ...items.flatMap(item => repeat(item, numbersOf(item)))];
  }
  return repeat(header, numbersOf(header, ...repeated)).flatMap(head => [
    head,
    ...items.map(item => toRow(item, head.repeatId ?? 0, true)),
  ]);
}

function toRow(question: QuestionAndAnswer, repeatId: number, lastRepeat: boolean): QuestionAndAnswer {
  return Object.assign({}, question, {
    repeatId,
    lastRepeat,
    textColor: question.textColor || '#363D47',
    backgroundColor: question.backgroundColor || backgroundOf(question.answerType),
  });
}

function backgroundOf(answerType: string): string {
  if (answerType === Configuration.HEADER_ANSWER_TYPE) return '#F8EFB4';
  return answerType === Configuration.INSTRUCTIONS_ANSWER_TYPE ? '#EEEEEE' : '#FFF';
}

function withAnswer(row: QuestionAndAnswer, answer: Answer | undefined): QuestionAndAnswer {
  if (!answer) return row;
  // a server may give the mark back with what it has saved
  const isCopied = !!answer.forceRequireUserSignOff && !answer.answerId;
  return {
    ...row,
    // what is done with it on its page is done here
    answer: answer.isFromServer ? { ...answer, isFromServer: undefined } : answer,
    isDirty: isCopied,
    // the app may have been closed before somebody signed it
    isRequireUserSignOff: isCopied || !answer.lastModifiedByStaffId,
  };
}

/** A section can be repeated once something in it is answered. */
function withRepeatableSections(rows: QuestionAndAnswer[]): QuestionAndAnswer[] {
  return splitIntoSections(rows).flatMap(({ header, questions }) => {
    if (!header) return questions;
    const canBeRepeated = [header, ...questions].some(({ answer }) => answer);
    return [canBeRepeated ? { ...header, canBeRepeated } : header, ...questions];
  });
}

const findSequence = findBy<EquipmentSequence, 'plantSequenceId'>('plantSequenceId');

/**
 * The question once for each item that it asks about, or that has a reading; by itself when there is none, or while the
 * items are not known. All rows have the same fields, so that those of a list that brings nothing new are the same.
 */
function expandEquipment(
  question: Question,
  readings: readonly Answer[],
  sources: QuestionListSources,
): QuestionAndAnswer[] {
  if (!question.categoryId || !isEquipmentCategoryQuestion(question.answerType)) return [question];
  const isSequenceQuestion = question.advancedSettings === Configuration.EQUIPMENT_CATEGORY_SEQUENCE_SETTING;
  const items = isSequenceQuestion
    ? equipmentInSequence(question.categoryId, sources)
    : equipmentInCategory(question.categoryId, sources.equipment);
  const former = formerItems(question, readings, items, sources);
  const rows = [...items, ...former].map((equipment, place) => ({
    ...question,
    awaitsEquipment: false,
    equipment,
    isFormerItem: place >= items.length,
    isMandatory: isInUse(equipment) && !(isSequenceQuestion && isSensorDriven(equipment)),
    ...(isSequenceQuestion && { isSequenceQuestion, categoryId: equipment.plantCategoryId }),
  }));
  const awaitsEquipment = !sources.equipment || (isSequenceQuestion && !sources.equipmentSequences);
  if (rows.length && !awaitsEquipment) return rows;
  const withoutItem = {
    ...question,
    awaitsEquipment,
    equipment: undefined,
    isFormerItem: false,
    isMandatory: awaitsEquipment || question.isMandatory,
    ...(isSequenceQuestion && { isSequenceQuestion }),
  };
  return [...rows, withoutItem];
}

/** What has a reading and has moved to another category, got a sensor or left the list since. */
function formerItems(
  { questionId }: Question,
  readings: readonly Answer[],
  items: readonly Equipment[],
  { equipment }: QuestionListSources,
): Equipment[] {
  const read = readings.filter(answer => answer.questionId === questionId).map(({ answerText }) => Number(answerText));
  const listed = new Set(items.map(({ plantId }) => plantId));
  return [...new Set(read)]
    .filter(plantId => plantId > 0 && !listed.has(plantId))
    .map(
      plantId =>
        findEquipment(equipment, plantId) ?? {
          ...EquipmentUtil.createEquipment(0),
          plantId,
          name: equipment ? 'Not on the equipment list' : `Equipment ${plantId}`,
        },
    );
}

const categories = new WeakMap<readonly Equipment[], Map<number | null, Equipment[]>>();

/** Items that a sensor reads are left out. */
function equipmentInCategory(categoryId: number, equipment: readonly Equipment[] | null): Equipment[] {
  if (!equipment) return [];
  let byCategory = categories.get(equipment);
  if (!byCategory) {
    byCategory = new Map();
    for (const item of equipment) {
      if (isSensorDriven(item)) continue;
      const others = byCategory.get(item.plantCategoryId);
      if (others) others.push(item);
      else byCategory.set(item.plantCategoryId, [item]);
    }
    categories.set(equipment, byCategory);
  }
  return byCategory.get(categoryId) ?? [];
}

/** Numbered items first, then the others by name. */
function equipmentInSequence(sequenceId: number, { equipmentSequences, equipment }: QuestionListSources): Equipment[] {
  const plants = findSequence(equipmentSequences, sequenceId)?.plants ?? [];
  return plants
    .toSorted(
      (one, other) =>
        (one.sequence ?? Infinity) - (other.sequence ?? Infinity) || (one.name ?? '').localeCompare(other.name ?? ''),
    )
    .flatMap(({ plantId }) => findEquipment(equipment, plantId) ?? []);
}

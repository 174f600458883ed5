import type { Equipment, EquipmentSequence } from '../../equipment/equipment';
import { Configuration } from '../../store/configuration';
import { findBy } from '../../store/find-by';
import { setupDisplayValueForAnswers } from './answers';
import { type AnswerSources, findEquipment } from './display-values';
import type { Answer, Form, Question, QuestionAndAnswer } from './form';
import {
  isEquipmentCategoryQuestion,
  isOutOfService,
  isSensorDriven,
  type Section,
  splitIntoSections,
} from './form-logic';
import { rowKey, rowKeyOfAnswer, withSectionsShown } from './question-rows';

export interface QuestionListSources extends AnswerSources {
  equipmentSequences: readonly EquipmentSequence[] | null;
}

/**
 * The rows of a form, section by section: a repeated section once for each repeat, a repeated question once for each
 * answer, a category of equipment once for each item. Answers to questions that the form no longer asks have no row.
 */
export function buildQuestionList(
  form: Form,
  answers: readonly Answer[] | null | undefined,
  sources: QuestionListSources,
): QuestionAndAnswer[] {
  const questions = (form.questions ?? []).toSorted((one, other) => one.sequence - other.sequence);
  const byAge = (answers ?? [])
    .filter(answer => !!answer)
    .toSorted((one, other) => (one.answerId ?? 0) - (other.answerId ?? 0));
  const shown = new Map(
    setupDisplayValueForAnswers(byAge, questions, sources).map(answer => [rowKeyOfAnswer(answer), answer]),
  );
  const repeats = repeatsOf(byAge);
  const rows = splitIntoSections(questions).flatMap(section => rowsOfSection(section, repeats, sources));
  return withSectionsShown(withRepeatableSections(rows.map(row => withAnswer(row, shown.get(rowKey(row))))));
}

/** Readings of items that the organisation no longer has. */
export function hasUnknownEquipment(answers: readonly Answer[] | null | undefined, equipment: readonly Equipment[]) {
  return !!answers?.some(
    answer =>
      isEquipmentCategoryQuestion(answer?.answerTypeIdentifier) && !findEquipment(equipment, Number(answer.answerText)),
  );
}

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

  const items = questions.flatMap(question => expandEquipment(question, sources));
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

/** The question once for each item that it asks about; by itself when there is none. */
function expandEquipment(question: Question, sources: QuestionListSources): QuestionAndAnswer[] {
  if (!question.categoryId || !isEquipmentCategoryQuestion(question.answerType)) return [question];
  const isSequenceQuestion = question.advancedSettings === Configuration.EQUIPMENT_CATEGORY_SEQUENCE_SETTING;
  const items = isSequenceQuestion
    ? equipmentInSequence(question.categoryId, sources)
    : equipmentInCategory(question.categoryId, sources.equipment);
  if (!items.length) return [isSequenceQuestion ? { ...question, isSequenceQuestion } : question];
  return items.map(equipment => ({
    ...question,
    equipment,
    isMandatory: !isOutOfService(equipment) && !(isSequenceQuestion && isSensorDriven(equipment)),
    ...(isSequenceQuestion && { isSequenceQuestion, categoryId: equipment.plantCategoryId }),
  }));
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

import { answerTypeOf } from './answer-types';
import type { AnswerSources } from './display-values';
import type { Answer, AnswerHistoryEntry, Question } from './form';
import { isEquipmentCategoryQuestion } from './form-logic';
import { rowKeyOfAnswer } from './question-rows';

export const isEquipmentAnswer = ({ answerTypeIdentifier }: Answer) =>
  isEquipmentCategoryQuestion(answerTypeIdentifier);

/** A question has one answer for each repeat; a category of equipment also one for each item. */
const isSameAnswer = (held: Answer, answer: Answer) =>
  held.answerId && answer.answerId
    ? held.answerId === answer.answerId
    : rowKeyOfAnswer(held) === rowKeyOfAnswer(answer);

/** The held answers with the new ones in their places; answers to further questions come last. */
export function mergeAnswers(held: readonly Answer[], newAnswers: readonly Answer[]): Answer[] {
  const merged = [...held];
  for (const answer of newAnswers) {
    const place = merged.findIndex(former => isSameAnswer(former, answer));
    if (place < 0) merged.push(answer);
    else merged[place] = answer;
  }
  return merged;
}

/** The answers as people read them. */
export function setupDisplayValueForAnswers(
  answers: readonly Answer[],
  questions: readonly Question[],
  sources: AnswerSources,
): Answer[] {
  const byId = new Map(questions.map(question => [question.questionId, question]));
  return answers.map(answer => ({
    ...answer,
    displayValue: displayValueOf(answer, byId.get(answer.questionId), sources),
  }));
}

export const displayValueOf = (answer: Answer, question: Question | undefined, sources: AnswerSources) =>
  answerTypeOf(answer.answerTypeIdentifier).onForm(answer, sources, question);

/** A server may send it as text; without one that can be read, the answer can still be edited. */
export function historyOf({ history }: { history?: unknown }): AnswerHistoryEntry[] {
  try {
    const entries: unknown = typeof history === 'string' && history ? JSON.parse(history) : history;
    return Array.isArray(entries) ? entries.filter(Boolean) : [];
  } catch {
    return [];
  }
}

import { answerTypeOf } from '../forms/engine/answer-types';
import type { Form, Question } from '../forms/engine/form';
import { splitIntoSections } from '../forms/engine/form-logic';
import type { FormReport } from './form-report';

export const MAX_QUESTION_SELECTIONS = 6;

export const canAddFilter = ({ answerType }: Question) => !!answerTypeOf(answerType).filter;

/** The latest version of each form that people fill in and that has no report so far; each once, oldest form first. */
export function formsToReportOn(forms: readonly Form[], reports: readonly FormReport[]): Form[] {
  const latest = new Map<number, Form>();
  for (const form of forms) {
    const known = latest.get(form.initialFormId);
    if (!known || (form.version ?? 0) > (known.version ?? 0)) latest.set(form.initialFormId, form);
  }
  const taken = new Set(reports.map(({ reportDetail }) => reportDetail.formId));
  return [...latest.values()]
    .filter(form => (form.isAdHoc || form.timesOfDay) && !taken.has(form.formId))
    .sort((one, other) => one.initialFormId - other.initialFormId);
}

/** The questions that a report can show, by section. */
export const selectableSections = (form: Form) =>
  splitIntoSections(form.questions)
    .map(({ header, questions }) => ({
      header,
      questions: questions.filter(({ answerType }) => answerTypeOf(answerType).isReported),
    }))
    .filter(({ questions }) => questions.length);

export type SelectableSection = ReturnType<typeof selectableSections>[number];

/** Why a tap on a question did not do what its user may expect. */
export type SelectionNotice = 'tooMany' | 'differentSection' | 'unselectedOthers';

/**
 * A tap selects a question or unselects it. All that are selected lie in one section or before the first one;
 * the first question of a section takes the place of those before all sections.
 */
export function selectQuestion(
  sections: readonly SelectableSection[],
  selected: readonly Question[],
  question: Question,
): { selected: readonly Question[]; notice?: SelectionNotice } {
  if (selected.includes(question)) return { selected: selected.filter(other => other !== question) };
  if (selected.length >= MAX_QUESTION_SELECTIONS) return { selected, notice: 'tooMany' };
  const headerOf = (one: Question) => sections.find(({ questions }) => questions.includes(one))?.header;
  const [header] = selected.map(headerOf);
  if (headerOf(question) === header) return { selected: [...selected, question] };
  if (header) return { selected, notice: 'differentSection' };
  return { selected: [question], notice: selected.length ? 'unselectedOthers' : undefined };
}

import type { Form, Question } from '../forms/engine/form';
import { splitIntoSections } from '../forms/engine/form-logic';
import { Configuration } from '../store/configuration';
import type { FormReport } from './form-report';

export const MAX_QUESTION_SELECTIONS = 6;

/** They have no answer that fits into one cell. */
const NOT_SELECTABLE: string[] = [
  Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE,
  Configuration.LINK_TO_COMPLETED_FORM_ANSWER_TYPE,
  Configuration.SELECTED_RESOURCE_ANSWER_TYPE,
  Configuration.INSTRUCTIONS_ANSWER_TYPE,
  Configuration.HEADER_ANSWER_TYPE,
  Configuration.SECTION_ANSWER_TYPE,
  Configuration.CONDITIONAL_SECTION_HEADER,
  Configuration.TEMP_PROFILE_ANSWER_TYPE,
  Configuration.MAINTENANCE_VALUE,
];

const WITH_FILTER: string[] = [
  Configuration.DATE_ANSWER_TYPE,
  Configuration.DATE_TIME_ANSWER_TYPE,
  Configuration.MULTI_CHOICE_ANSWER_TYPE,
  Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE,
];

export const canAddFilter = ({ answerType }: Question) => WITH_FILTER.includes(answerType);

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
      questions: questions.filter(({ answerType }) => !NOT_SELECTABLE.includes(answerType)),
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

/*
 * Turns filled-in forms into the rows of a report grid, and sorts and finds those rows. For each
 * form buildGrid applies the date filter, collects the answers under their columns, blanks those
 * in closed sections and adds the rows that pass every column filter. Sorting, opening and finding
 * then work on the finished rows, whose cells stand in the same order as the columns. Each cell
 * carries the repeatId of its row, which together with the form identifies the row after a
 * rebuild.
 */
import dayjs from 'dayjs';
import { answerTypeOf } from '../forms/engine/answer-types';
import type { Answer, Form, FormInstance, Question } from '../forms/engine/form';
import { isNumericQuestion, type Section, splitIntoSections } from '../forms/engine/form-logic';
import { findInstance } from '../forms/engine/instance-identity';
import { buildQuestionList } from '../forms/engine/question-list';
import { questionKey } from '../forms/engine/question-rows';
import { withUnit } from '../forms/engine/read-only-rows';
import type { Staff } from '../people/staff';
import { Configuration } from '../store/configuration';
import { groupBy } from '../store/group-by';
import type { ReportDefinition, ReportFilter } from './form-report';

/** An answer as the grid shows it; without a type, the place of an answer that nobody has given. */
export interface ReportCell extends Answer {
  displayValue: string;
  /** The question stands in a conditional section that is closed. */
  isClosed?: boolean;
}

/** A form has one row for the first occurrence of the report's section, and one for each repeat. */
export interface ReportGridRow {
  fi: FormInstance;
  /** One for each column. */
  answers: ReportCell[];
  /** When the repeat was filled in. */
  answerTime?: number | null;
}

export interface ReportColumn {
  question: Question;
  filtering: ReportFilter | null;
}

export type SortColumn = number | 'answerDate';

const DAYS_FROM_TODAY = { yesterday: -1, today: 0, tomorrow: 1 };

/** The chosen questions that the form still has. */
export const columnsOf = (form: Form, { selectedQuestions }: ReportDefinition): ReportColumn[] =>
  selectedQuestions.flatMap(({ question: { questionId }, filtering }) => {
    // A question that is gone from the form drops its column; the rest keep the order of the
    // report.
    const question = form.questions.find(question => question.questionId === questionId);
    return question ? { question, filtering } : [];
  });

export const answerDateOf = ({ answerDate, whenCreated }: FormInstance) => Number(answerDate ?? whenCreated);

export function buildGrid(
  instances: readonly FormInstance[],
  columns: readonly ReportColumn[],
  answerDateFilter: ReportFilter | null | undefined,
  staff: readonly Staff[] | null,
  form?: Form,
): ReportGridRow[] {
  const places = new Map(columns.map(({ question }, place) => [question.questionId, place]));
  const passDate = passes(answerDateFilter);
  const pass = columns.map(({ filtering }) => passes(filtering));
  const sources = { staff, equipment: null };
  const show = (type: string | null | undefined, answer: Answer) =>
    String(withUnit(answerTypeOf(type).inReport(answer, sources), answer) ?? '');
  const isConditional = ({ header, questions }: Section<Question>) =>
    header?.answerType === Configuration.CONDITIONAL_SECTION_HEADER &&
    questions.some(({ questionId }) => places.has(questionId));
  // Closed rows are worked out for each form filled in, so this is done just when a chosen
  // question stands in a conditional section. Without a form, no section counts as closed.
  const conditional = form && splitIntoSections(form.questions).some(isConditional) ? form : null;
  const rows: ReportGridRow[] = [];
  for (const fi of instances) {
    // The date is wrapped as a numeric answer so that the same filter can judge it. A form that
    // fails is skipped before its answers are read.
    if (!passDate({ answerNumeric: answerDateOf(fi) })) continue;
    const found: Answer[][] = columns.map(() => []);
    for (const answer of fi.answers ?? []) {
      const place = places.get(answer.questionId);
      if (place !== undefined) found[place].push(answer);
    }
    const closed = new Set(conditional && closedRows(conditional, fi.answers));
    const addRow = (repeatId: number, given: (Answer | undefined)[]) => {
      // The key must be made with the repeatId of this row, as one repeat may be closed while
      // another is open.
      const isClosed = columns.map(({ question }) => closed.has(questionKey({ ...question, repeatId })));
      // Blanked before the filters run, so a closed answer fails set and passes notSet.
      const chosen = given.map((answer, place) => (isClosed[place] ? undefined : answer));
      if (!chosen.every((answer, place) => pass[place](answer))) return;
      const answers = columns.map(({ question }, place): ReportCell => {
        const answer = chosen[place];
        if (answer) {
          // A fresh object, so the answer held by the form is not changed.
          return Object.assign({}, answer, { repeatId, displayValue: show(answer.answerTypeIdentifier, answer) });
        }
        const missing = { questionId: question.questionId, repeatId };
        if (isClosed[place]) return { ...missing, displayValue: '', isClosed: true };
        // The type's own text for no answer, such as Not Checked, is shown once per form: in the
        // first occurrence, and only if no repeat answers the question either.
        const isUnanswered = !repeatId && !found[place].length;
        return { ...missing, displayValue: isUnanswered ? show(question.answerType, missing) : '' };
      });
      // The first dated answer of the repeat; undefined if none has a date.
      const answerTime = repeatId
        ? answers.find(({ answerId, whenCreated }) => answerId && whenCreated)?.whenCreated
        : null;
      rows.push({ fi, answers, answerTime });
    };
    // Ids come in the order they are met, and the empty array drops 0 and null, which belong to
    // the first occurrence. Of several answers to one question in a repeat, the last counts.
    for (const repeatId of new Set(found.flatMap(answers => answers.flatMap(answer => answer.repeatId || [])))) {
      addRow(
        repeatId,
        found.map(answers => answers.findLast(answer => answer.repeatId === repeatId)),
      );
    }
    // A form without any answers still gets this row. It is left out when every column is
    // answered, but solely in repeats.
    if (found.some(answers => !answers.length || answers.some(answer => !answer.repeatId))) {
      addRow(
        0,
        found.map(answers => answers.find(answer => !answer.repeatId)),
      );
    }
  }
  return rows;
}

/** What was answered there does not count until the section is opened again. */
const closedRows = (form: Form, answers: FormInstance['answers']) =>
  buildQuestionList(form, answers, { staff: null, equipment: null, equipmentSequences: null })
    .filter(({ shouldHide }) => shouldHide)
    .map(questionKey);

/** The rows of a grid that was built anew in which former ones live on. */
export function findRows(rows: readonly ReportGridRow[], former: Iterable<ReportGridRow>): ReportGridRow[] {
  const byInstance = groupBy([...former], ({ fi }) => fi);
  const instances = [...byInstance.keys()];
  return rows.filter(row => {
    const held = findInstance(instances, row.fi);
    // The first cell can speak for the row: without columns buildGrid adds no rows, so each row
    // has at least one cell.
    return held && byInstance.get(held)!.some(other => other.answers[0].repeatId === row.answers[0].repeatId);
  });
}

/** The first filtered column that has an answer. */
export function defaultSortColumn(rows: readonly ReportGridRow[], columns: readonly ReportColumn[]): SortColumn {
  for (const { answers } of rows) {
    // Unanswered cells have no answerTypeIdentifier. Rows are tried in order, so an earlier row
    // decides before an earlier column does.
    const place = columns.findIndex(({ filtering }, place) => filtering && answers[place].answerTypeIdentifier);
    if (place >= 0) return place;
  }
  return 'answerDate';
}

/** Ascending; numbers that are missing come last. */
export function sortRows(
  rows: readonly ReportGridRow[],
  column: SortColumn,
  columns: readonly ReportColumn[],
): ReportGridRow[] {
  if (column === 'answerDate') return sortByNumber(rows, ({ fi }) => answerDateOf(fi));
  const { answerType } = columns[column].question;
  if (isNumericQuestion(answerType)) {
    // An unanswered check box sorts with the unticked ones; other missing numbers go to the end.
    const missing = answerType === Configuration.CHECK_BOX_ANSWER_TYPE ? 0 : Infinity;
    return sortByNumber(rows, ({ answers }) => answers[column].answerNumeric ?? missing);
  }
  // many rows share a text: each is compared once
  const texts = new Set(rows.map(({ answers }) => answers[column].displayValue));
  // a score of 9 comes before one of 10
  const { compare } = new Intl.Collator(undefined, { numeric: true });
  // For b, C, a, b the ranks are a 0, b 1, C 2, and the rows are then sorted by number.
  const ranks = new Map([...texts].sort(compare).map((text, rank) => [text, rank]));
  return sortByNumber(rows, ({ answers }) => ranks.get(answers[column].displayValue)!);
}

/**
 * Keys are compared, not subtracted, because Infinity minus Infinity is NaN. Equal keys keep their
 * former order, and the given rows are left as they are.
 */
const sortByNumber = (rows: readonly ReportGridRow[], keyOf: (row: ReportGridRow) => number) =>
  rows
    .map(row => ({ row, key: keyOf(row) }))
    .sort((one, other) => (one.key < other.key ? -1 : one.key > other.key ? 1 : 0))
    .map(({ row }) => row);

/** The one answer that the form page shows for a row of a repeated section. */
export function answerToOpen({ fi, answers }: ReportGridRow): Answer | null {
  const first = answers.find(({ answerId }) => answerId);
  // An answer of the first occurrence is opened alone just when the same question is also answered
  // in a repeat.
  const isRepeated =
    first && !first.repeatId && fi.answers?.some(other => other.questionId === first.questionId && other.repeatId > 0);
  return (isRepeated ? first : answers.find(({ answerId, repeatId }) => answerId && repeatId > 0)) ?? null;
}

type Judged = Pick<Answer, 'answerNumeric' | 'answerText'>;

/** What is not answered passes, unless the filter asks for an answer. */
function passes(filter: ReportFilter | null | undefined): (answer: Judged | undefined) => boolean {
  const condition = filter?.condition?.value;
  // These two need no value, so they come before the check that lets a filter without one pass
  // everything.
  if (condition === 'set') return answer => !!answer?.answerText;
  if (condition === 'notSet') return answer => !answer?.answerText;
  if (!condition || !filter?.value) return () => true;
  // Today is fixed when the filter is made, so one build judges all its rows by the same day.
  const wanted = dayjs().startOf('day').add(DAYS_FROM_TODAY[filter.value.value], 'day').valueOf();
  return answer => {
    if (!answer?.answerNumeric) return true;
    // Both sides are local midnights: 23:00 on 9 March becomes 00:00 on 9 March and equals that
    // day.
    const day = new Date(answer.answerNumeric).setHours(0, 0, 0, 0);
    if (condition === 'equals') return day === wanted;
    if (condition === 'less') return day < wanted;
    return condition === 'greater' ? day > wanted : day >= wanted;
  };
}

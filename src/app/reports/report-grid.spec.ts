/*
 * Checks how filled-in forms become rows of a report grid: one row for each repeat, closed
 * sections, filters, the text of each answer type, sorting, and finding rows again after a
 * rebuild. Small builders make partial forms, answers and columns, and cast them to the full
 * types, so they hold just the fields that these cases read. Most expectations compare the
 * displayed texts, with cells joined by a bar.
 */
import dayjs from 'dayjs';
import { describe, expect, it } from 'vitest';
import type { Answer, Form, FormInstance, Question } from '../forms/engine/form';
import type { Staff } from '../people/staff';
import type { ReportFilter } from './form-report';
import { answerToOpen, buildGrid, findRows, type ReportColumn, type ReportGridRow, sortRows } from './report-grid';

/**
 * The filter is a condition with an optional value; without the argument the column is unfiltered.
 */
const column = (
  questionId: number,
  answerType: string,
  filter?: [condition: string, value?: string],
): ReportColumn => ({
  question: { questionId, answerType } as Question,
  filtering: filter
    ? ({ condition: { value: filter[0] }, ...(filter[1] && { value: { value: filter[1] } }) } as ReportFilter)
    : null,
});
/**
 * A number goes into answerNumeric, and text or null into answerText, so a null value leaves
 * answerNumeric undefined.
 */
const given = (questionId: number, answerTypeIdentifier: string, value: string | number | null, more = {}): Answer => ({
  questionId,
  answerId: questionId * 10,
  repeatId: 0,
  answerTypeIdentifier,
  ...(typeof value === 'number' ? { answerNumeric: value } : { answerText: value }),
  ...more,
});
const filled = (...answers: Answer[]) => ({ formId: 1, answerDate: '1000', answers }) as FormInstance;
const shown = (rows: readonly ReportGridRow[]) =>
  rows.map(({ answers }) => answers.map(({ displayValue }) => displayValue).join('|'));
const staff = [{ staffId: 3, firstName: 'Ana', lastName: 'Lee' }] as Staff[];

it('gives each repeat of the section a row of its own, and each row the place of every answer', () => {
  const columns = [column(1, 'Short Text'), column(2, 'Capture Image/Video')];
  const text = (value: string, repeatId: number, answerId: number) =>
    given(1, 'Short Text', value, { repeatId, answerId, whenCreated: answerId * 100 });
  // Repeat ids are met in the order 2, 1, which is the order of the rows; the first occurrence
  // follows them. Two answers share repeat 2, and the later one wins: third, with id 4, gives the
  // time 4 * 100 = 400. The second column has no answer anywhere, so None stands in the first
  // occurrence and the repeats stay blank.
  const instance = filled(text('first', 0, 1), text('old', 2, 3), text('second', 1, 2), text('third', 2, 4));
  const rows = buildGrid([instance], columns, null, null);
  expect(rows).toMatchObject([
    {
      answerTime: 400,
      answers: [
        { displayValue: 'third', answerId: 4 },
        { displayValue: '', repeatId: 2 },
      ],
    },
    {
      answerTime: 200,
      answers: [
        { displayValue: 'second', answerId: 2 },
        { displayValue: '', repeatId: 1 },
      ],
    },
    {
      answerTime: null,
      answers: [
        { displayValue: 'first', answerId: 1 },
        { displayValue: 'None', repeatId: 0 },
      ],
    },
  ]);
  // the form page shows one occurrence; a section that was not repeated is shown with the whole form
  expect(rows.map(row => answerToOpen(row)?.answerId)).toEqual([4, 2, 1]);
  // The same answer with repeatId 0 gives null here, because no other answer to its question is a
  // repeat.
  expect(answerToOpen(buildGrid([filled(text('only', 0, 1))], columns, null, null)[0])).toBeNull();
});

it('shows nothing of a conditional section that is closed, whatever was answered there', () => {
  const columns = [column(2, 'Short Text', ['set']), column(3, 'CheckBox')];
  const [header, end] = [column(1, 'CSH').question, column(4, 'Section').question];
  const form = { questions: [header, ...columns.map(({ question }) => question), end] } as Form;
  const instance = (isOpen: string) => filled(given(1, 'CSH', isOpen), given(2, 'Short Text', 'Fish'));
  const build = (...shown: ReportColumn[]) => buildGrid([instance('Yes'), instance('No')], shown, null, null, form);
  // Both forms answered Fish, but in the second the section is closed. Its answer counts as
  // missing, so the set filter drops the row; in the open one the unanswered check box still reads
  // Not Checked.
  expect(shown(build(...columns))).toEqual(['Fish|Not Checked']);
  // Without the filter the closed row stays, and both of its cells are blank, even the check box.
  const [, closed] = build({ ...columns[0], filtering: null }, columns[1]);
  expect(closed.answers).toMatchObject([{ displayValue: '', isClosed: true }, { displayValue: '' }]);
});

it('finds the rows of a form again after it was saved and others have arrived', () => {
  const columns = [column(1, 'Short Text')];
  const build = (...instances: Partial<FormInstance>[]) =>
    buildGrid(
      instances.map(instance => ({
        ...filled(...[0, 1, 2].map(repeatId => given(1, 'Short Text', 'a', { repeatId }))),
        ...instance,
      })),
      columns,
      null,
      null,
    );
  const [first, , last] = build({ localId: 7 });
  // The form with localId 7 now has a formInstanceId and comes second. Each form gives three rows
  // in the order of repeats 1, 2, 0, so its rows are 3 to 5, and the former first and last are
  // found at 3 and 5.
  const rows = build({ formInstanceId: 8, localId: 8 }, { formInstanceId: 9, localId: 7 });
  expect(findRows(rows, [first, last])).toEqual([rows[3], rows[5]]);
});

/**
 * Parsed as local time, so the expected texts hold in whatever time zone the tests run.
 */
const noon = dayjs('2026-03-09T12:05').valueOf();
const probe = JSON.stringify({ resourceName: 'Soup', values: [{ value: 75 }, { value: 80 }] });
// Columns are the type, the stored value, the expected text and, in the last rows, a unit. A risk
// score is the product, 5 * 2 = 10; staff id 99 matches nobody; Mask: blue keeps its own colon;
// and a probe value that is not JSON is shown as it stands.
it.each([
  ['Date', noon, '09/03/2026'],
  ['Date/Time', noon, '09/03/2026 12:05PM'],
  ['Time', noon, '12:05 PM'],
  ['Numeric', 4.5, '4.5'],
  ['CheckBox', 1, 'Checked'],
  ['CheckBox', null, 'Not Checked'],
  ['Signature Capture', null, 'No'],
  ['Multi-Choice - Multi Select', 'Heat|Lifting', 'Heat, Lifting'],
  ['Risk Matrix', '5|2', '10'],
  ['Capture Image/Video', null, 'None'],
  ['Multi-select from Staff', '3,99', 'Ana Lee, Not on the staff list'],
  ['Action Control Measures - Select From', '#v2|12:Gloves|0:Mask: blue', 'Gloves, Mask: blue'],
  ['BTR', probe, 'Soup: 75°C, 80°C'],
  ['BTR', 'broken', 'broken'],
  ['Short Text', null, ''],
  ['Numeric', 500, '500 kg', 'kg'],
  ['Date', noon, '09/03/2026 (UB)', 'UB'],
])('shows an answer of the type %s', (answerType, value, text, unitSymbol?: string) => {
  const instance = filled(given(1, answerType, value, { unitSymbol }));
  expect(shown(buildGrid([instance], [column(1, answerType)], null, staff))).toEqual([text]);
});

describe('a filter', () => {
  // An hour late in the day shows that filters compare calendar days: 23:00 today still equals
  // today.
  const days = [-2, -1, 0, 1].map(offset => dayjs().startOf('day').add(offset, 'day').add(23, 'hour').valueOf());
  const instances = [...days.map(day => filled(given(1, 'Date', day))), filled()];

  // Offsets count days from today. An equals without a value filters nothing, so all four days
  // stay. The form without an answer passes in each case and ends the list as undefined.
  it.each([
    ['equals', 'today', [0]],
    ['greater', 'yesterday', [0, 1]],
    ['greaterOrEqual', 'yesterday', [-1, 0, 1]],
    ['less', 'tomorrow', [-2, -1, 0]],
    ['equals', undefined, [-2, -1, 0, 1]],
  ])('%s %s keeps the right days, and what is not answered', (condition, value, offsets) => {
    const rows = buildGrid(instances, [column(1, 'Date', [condition, value])], null, null);
    // The days start at offset -2, so offset -1 is found at index 1.
    const kept = offsets.map(offset => days[offset + 2]);
    expect(rows.map(({ answers }) => answers[0].answerNumeric)).toEqual([...kept, undefined]);
  });

  it('on the answer date leaves out whole forms, and on choices those that are answered or not', () => {
    const dated = days.map(day => ({ ...filled(), answerDate: String(day) }) as FormInstance);
    const { filtering } = column(-1, '', ['equals', 'today']);
    expect(buildGrid(dated, [column(1, 'Date')], filtering, null).map(({ fi }) => fi)).toEqual([dated[2]]);
    const choices = [filled(given(1, 'Multi-Choice', 'Wet')), filled(given(1, 'Multi-Choice', '')), filled()];
    expect(shown(buildGrid(choices, [column(1, 'Multi-Choice', ['set'])], null, null))).toEqual(['Wet']);
    expect(shown(buildGrid(choices, [column(1, 'Multi-Choice', ['notSet'])], null, null))).toEqual(['', '']);
  });
});

// A missing number comes last. Text ignores case, where plain code order would put C before a.
// Risk scores are ranked as displayed, 2, 9, 10, with the blank one first.
it.each([
  ['Numeric', [10, 9, null, 2], '2|9|10|'],
  ['Short Text', ['b', 'C', 'a', 'b'], 'a|b|b|C'],
  ['Risk Matrix', ['5|2', '3|3', '', '1|2'], '|2|9|10'],
])('sorts a column of the type %s', (answerType, values, sorted) => {
  const columns = [column(1, answerType)];
  const rows = buildGrid(
    values.map(value => filled(given(1, answerType, value))),
    columns,
    null,
    null,
  );
  expect(shown(sortRows(rows, 0, columns)).join('|')).toBe(sorted);
});

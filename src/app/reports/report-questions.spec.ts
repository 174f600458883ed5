/*
 * Checks the rules for choosing what to report on: which questions may be selected together, and
 * which forms are offered. The selection is tested by replaying taps, each starting from the
 * selection that the last one left.
 */
import { expect, it } from 'vitest';
import type { Form, Question } from '../forms/engine/form';
import type { FormReport } from './form-report';
import { formsToReportOn, selectableSections, selectQuestion } from './report-questions';

const question = (questionText: string, answerType = 'Short Text') => ({ questionText, answerType }) as Question;
/**
 * Two questions stand before any section, A holds seven and an instruction, and B, under a
 * conditional header, holds one.
 */
const questions = [
  ...['before 1', 'before 2'].map(text => question(text)),
  question('A', 'Section'),
  ...[1, 2, 3, 4, 5, 6, 7].map(place => question(`a${place}`)),
  question('read this', 'Instructions'),
  question('B', 'CSH'),
  question('b1'),
];
const sections = selectableSections({ questions } as Form);

// The seventh question is refused, so six is the limit. A question before the sections cannot join
// a1, yet a1 replaces such questions. A second tap on a1 releases it, which leaves b1 free to be
// chosen.
it.each([
  { taps: 'a1 a2 a3 a4 a5 a6 a7', selected: 'a1 a2 a3 a4 a5 a6', notice: 'tooMany' },
  { taps: 'a1 b1', selected: 'a1', notice: 'differentSection' },
  { taps: 'a1 before_1', selected: 'a1', notice: 'differentSection' },
  { taps: 'before_1 before_2 a1', selected: 'a1', notice: 'unselectedOthers' },
  { taps: 'a1 a1 b1', selected: 'b1', notice: undefined },
])('after $taps has selected $selected', ({ taps, ...expected }) => {
  let state: ReturnType<typeof selectQuestion> = { selected: [] };
  for (const tap of taps.split(' ')) {
    // Taps are split at spaces, so an underscore stands for the space in a name.
    const tapped = questions.find(({ questionText }) => questionText === tap.replace('_', ' '))!;
    state = selectQuestion(sections, state.selected, tapped);
  }
  expect(state.selected.map(({ questionText }) => questionText).join(' ')).toBe(expected.selected);
  expect(state.notice).toBe(expected.notice);
});

it('offers the latest version of each form that people fill in and that has no report', () => {
  const form = (formId: number, initialFormId: number, version: number, more: Partial<Form> = { isAdHoc: true }) =>
    ({ formId, initialFormId, version, ...more }) as Form;
  const report = { reportDetail: { formId: 31 } } as FormReport;
  const forms = [
    form(25, 20, 5),
    form(23, 20, 3),
    // a daily checklist is listed for each of its times
    ...['8:00 AM', '1:00 PM'].map(timesOfDay => form(11, 10, 1, { timesOfDay })),
    form(31, 30, 1),
    form(41, 40, 1, { timesOfDay: '' }),
  ];
  // Version 5 of form 20 beats version 3, the two times of 11 become one entry, and 31 already has
  // a report.
  expect(formsToReportOn(forms, [report]).map(({ formId }) => formId)).toEqual([11, 25]);
});

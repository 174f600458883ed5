import { test } from 'vitest';
import { startEditionServer } from '../sandbox/edition-server';
import { isCurrent } from '../sandbox/forms';
import type { FormAndInstance } from '../src/app/forms/engine/form';
import { createFormAndInstance, withAnsweredRow, withRows } from '../src/app/forms/engine/form-and-instance';
import { createNewAnswer } from '../src/app/forms/engine/form-logic';
import { buildQuestionList } from '../src/app/forms/engine/question-list';
import { periodsOf } from '../src/app/forms/engine/instance-list';
import { buildScheduledForms, getAnswerDateRange, type ScheduleSources } from '../src/app/forms/engine/scheduled-forms';

const { users, forms, formInstances, equipments, equipmentSequences } = startEditionServer('kelvo').worlds.home;
const { organisationId } = users.find(({ email }) => email.startsWith('grace.tan'))!;
const ours = <T extends { organisationId?: number | null }>(records: T[]) =>
  records.filter(record => record.organisationId === organisationId);

const sources = { equipment: ours(equipments), equipmentSequences: ours(equipmentSequences), staff: null };
const audit = ours(forms).find(({ name }) => name === 'Quarterly audit')!;
const { answers } = formInstances.find(({ formId }) => formId === audit.formId)!;

test('builds the list of 300 questions, answered, among 5,000 items (aim 5 ms)', async ({ bench }) => {
  await bench('the whole list', () => void buildQuestionList(audit, answers, sources)).run();
});

test('takes one answer of 300 (aim 1 ms)', async ({ bench }) => {
  let open: FormAndInstance = withRows(createFormAndInstance(audit, null), buildQuestionList(audit, [], sources));
  const row = open.questionsAndAnswers[150];
  const answer = { ...createNewAnswer(row), answerText: 'Yes', displayValue: 'Yes' };
  await bench('one answer', () => void (open = withAnsweredRow(open, { ...row, answer }))).run();
});

test('schedules a day with 500 forms and 3,000 instances (aim 5 ms)', async ({ bench }) => {
  const selectedDate = new Date().toISOString().slice(0, 10);
  const range = getAnswerDateRange(selectedDate, 1);
  const sources: ScheduleSources = {
    availableForms: ours(forms).filter(isCurrent),
    formInstances: ours(formInstances),
    listedPeriods: periodsOf({ organisationId, range, weeklyFormIds: [], monthlyFormIds: [] }, 'server'),
    selectedDate,
    siteId: undefined,
    staffId: undefined,
    startOfWeekDay: 1,
    staffIdToFilterScheduledForms: -1,
    preStartInitialFormId: undefined,
  };
  await bench('the whole schedule', () => void buildScheduledForms(sources)).run();
});

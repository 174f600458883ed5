import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import { buildSavedFormRows, type SavedForm, type SavedFormFilter } from './saved-form-list';

const at = (text: string) => dayjs(text).valueOf();
const form = (formInstanceId: number, more: Partial<SavedForm>) => ({ formInstanceId, ...more }) as SavedForm;
const filter: SavedFormFilter = {
  range: {
    range: 'last7',
    label: 'Last 7 days',
    startDate: String(at('2026-02-26')),
    endDate: String(at('2026-03-04T23:59')),
  },
  startOfWeek: at('2026-03-02'),
  startOfLastWeek: at('2026-02-23'),
  category: 'All',
  searchTerm: '',
  createdByStaffId: null,
  hidesComplete: { thisWeek: false, lastWeek: false, older: false, month: false },
  isKnown: true,
};
const rowsOf = (forms: SavedForm[], more: Partial<SavedFormFilter> = {}) =>
  buildSavedFormRows(forms, { ...filter, ...more }).map(row =>
    'form' in row ? row.form.formInstanceId : Object.keys(row)[0],
  );

it('places the forms of the period, one without an answer date by the moment of its creation', () => {
  const forms = [
    form(1, { answerDate: String(at('2026-03-03')) }),
    form(2, { whenCreated: at('2026-03-04') }),
    form(3, { whenCreated: at('2026-02-27') }),
    form(4, { whenCreated: at('2026-02-24') }),
  ];
  expect(rowsOf(forms)).toEqual(['header', 2, 1, 'header', 3]);
});

it('says that there is nothing only of a period that the server has listed', () => {
  const forms = [form(1, { whenCreated: at('2026-03-04') })];
  expect(rowsOf(forms)).toEqual(['header', 1, 'header', 'nothing']);
  expect(rowsOf(forms, { isKnown: false })).toEqual(['header', 1, 'rest']);
});

it('says nothing of a week that is not in the period', () => {
  const range = { ...filter.range, startDate: String(at('2026-03-02')), endDate: String(at('2026-03-08T23:59')) };
  expect(rowsOf([], { range })).toEqual(['header', 'nothing']);
});

it('lists among the own forms what is left here of one that a colleague began and nobody can change any more', () => {
  const theirs = { whenCreated: at('2026-03-04'), createdByStaffId: 5 };
  const forms = [form(1, { ...theirs, createdByStaffId: 4 }), form(2, theirs), form(3, { ...theirs, whenDeleted: 1 })];
  expect(rowsOf(forms, { createdByStaffId: 4 })).toEqual(['header', 1, 3, 'header', 'nothing']);
});

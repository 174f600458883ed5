import { expect, it } from 'vitest';
import type { Form } from '../forms/engine/form';
import { findLibraryEntries } from './form-library';

const form = (formId: number, name: string, more: Partial<Form> = {}) =>
  ({ formId, initialFormId: formId, version: 1, name, formCategory: 'Safety', isAdHoc: true, ...more }) as Form;

it('lists the newest version of each form by name, once in each of its categories', () => {
  const entries = findLibraryEntries(
    [
      form(11, 'toolbox talk', { initialFormId: 1, version: 3 }),
      form(12, 'toolbox talk', { initialFormId: 1, version: 4, formCategory: 'Safety|Quality' }),
      form(13, 'toolbox talk', { initialFormId: 1, version: 4 }),
      form(2, 'Toolbox Talk', { initialFormId: 2 }),
      form(3, 'Audit'),
      form(4, 'Check in', { formTypeName: 'Check In' }),
      form(5, 'Without a category', { formCategory: '' }),
      form(6, 'Scheduled only', { isAdHoc: false }),
      form(7, 'Vehicle check', { formCategory: 'Plant, tools and vehicles|Quality, Other' }),
    ],
    [{ name: 'Plant' }, { name: 'Plant, tools and vehicles' }],
  );
  expect(entries.map(({ form, formCategory }) => [form.formId, formCategory])).toEqual([
    [3, 'Safety'],
    [12, 'Safety'],
    [12, 'Quality'],
    [2, 'Safety'],
    [7, 'Plant, tools and vehicles'],
    [7, 'Quality'],
    [7, 'Other'],
  ]);
});

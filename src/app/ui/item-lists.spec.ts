import { expect, it } from 'vitest';
import type { AppState } from '../store/app-state';
import { itemLists } from './item-lists';

it('offers the newest version of each form that is not only scheduled and has no page of its own', () => {
  const availableForms = [
    { formId: 31, initialFormId: 30, version: 3, name: 'Spill' },
    { formId: 12, initialFormId: 10, version: 2, name: 'Incident' },
    { formId: 13, initialFormId: 10, version: 3, name: 'Incident report' },
    { formId: 14, initialFormId: 10, version: 3, name: 'A copy' },
    { formId: 40, initialFormId: 40, name: 'Opening', formFrequencyId: 1, isAdHoc: false },
    { formId: 50, initialFormId: 50, name: 'Cleaning', formFrequencyId: 1, isAdHoc: true },
    { formId: 60, initialFormId: 60, name: 'Check in' },
    { formId: 70, initialFormId: 70, name: 'Visitors', formCategory: 'Visitor Register' },
  ];
  const globalConstant = { checkInCheckOutInitialFormId: 60 };
  const forms = itemLists.adhocForms.find!({ formState: { availableForms }, globalConstant } as AppState)!;
  expect(forms.map(({ name }) => name)).toEqual(['Incident report', 'Spill', 'Cleaning']);
});

it('offers the reasons that are meant for a type of form', () => {
  const unProcessedResourceList = [
    { name: 'Late', resourceTypeId: 6, formTypeIds: [2, 12] },
    { name: 'Wet', description: 'It rained', resourceTypeId: 6, formTypeIds: '1|2' },
    { name: 'Cold', resourceTypeId: 6, formTypeIds: '12' },
    { name: 'Any', resourceTypeId: 6 },
    { name: 'Manual', resourceTypeId: 1, formTypeIds: [2] },
  ];
  const { find, pick } = itemLists.snippetResources;
  const state = { resourceState: { unProcessedResourceList } } as AppState;
  expect(find!(state, 2)!.map(pick)).toEqual(['Late', 'Wet - It rained']);
  expect(find!(state)).toHaveLength(4);
});

import { expect, it } from 'vitest';
import { customFieldReducer } from './custom-field-reducer';

it('replaces the fields of one kind of record and keeps the others', () => {
  const load = (state: ReturnType<typeof customFieldReducer> | undefined, parentTypeId: number, ids: number[]) => {
    const customFields = ids.map(customFieldId => ({ customFieldId, parentTypeId }));
    return customFieldReducer(state, { type: 'CUSTOM_FIELDS_LOADED', parentTypeId, customFields } as { type: string });
  };
  const state = load(load(load(undefined, 4, [1, 2]), 5, [3]), 4, [2, 6]);
  expect(state.customFields?.map(({ customFieldId }) => customFieldId)).toEqual([3, 2, 6]);
});

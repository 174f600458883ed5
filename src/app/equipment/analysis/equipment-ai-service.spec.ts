import { expect, it } from 'vitest';
import type { EquipmentCategory } from '../equipment';
import { buildCategoryListForPrompt, validateAndMapResponse } from './equipment-ai-service';

const category = (plantCategoryId: number, name: string, parentCategoryId: number | null = null) =>
  ({ plantCategoryId, name, parentCategoryId }) as EquipmentCategory;
const categories = [category(3, 'Kitchen'), category(7, 'Fridges', 3), category(9, 'Vans', 99)];
const nothing = { make: null, model: null, name: null, description: null, categoryId: null };

it('tells the model of each category and what it belongs to', () => {
  expect(JSON.parse(buildCategoryListForPrompt(categories))).toEqual([
    { name: 'Kitchen', categoryId: 3, parentCategoryName: null },
    { name: 'Fridges', categoryId: 7, parentCategoryName: 'Kitchen' },
    { name: 'Vans', categoryId: 9, parentCategoryName: null },
  ]);
});

it.each([
  ['blanks, and a category that the organisation has not', { make: ' ', name: '', categoryId: 4 }, nothing, false],
  ['a category alone', { categoryId: 7 }, { ...nothing, categoryId: 7, categoryName: 'Fridges' }, true],
  ['a name with blanks around it', { ...nothing, name: ' X1 ' }, { ...nothing, name: 'X1' }, true],
])('takes from a reply what can be used: %s', (_, reply, result, hasUsableResults) => {
  expect(validateAndMapResponse(reply, categories, 5)).toMatchObject({ ...result, hasUsableResults, tokensUsed: 5 });
});

it.each([[{ make: 12 }], [null]])('fails for a reply that was not asked for: %j', reply => {
  expect(() => validateAndMapResponse(reply, categories, 5)).toThrow(TypeError);
});

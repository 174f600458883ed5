import { expect, it } from 'vitest';
import { type PageAccess, type UserFeatures, UserModel } from './user';

const everyPage = ['actionsPage', 'messagesPage', 'sitesPage', 'suppliersPage', 'equipmentPage', 'usersPage'];

it.each([
  // role, what it may, the roles it edits, the pages of somebody who works for a supplier
  { role: 'admin', roleId: 2, may: 'manage see train', edits: [2, 3, 4, 6, 7, 10, 12, 13], pages: 2 },
  { role: 'manager', roleId: 4, may: 'manage see train', edits: [3, 6, 12, 13], pages: 2 },
  { role: 'tablet manager', roleId: 12, may: 'manage see train', edits: [3, 6, 13], pages: 2 },
  { role: 'verifier', roleId: 7, may: 'manage see', edits: [3, 6, 13], pages: 2 },
  { role: 'supplier', roleId: 13, may: 'see', edits: [3, 6, 12], pages: 4 },
  { role: 'field worker', roleId: 3, may: '', edits: [], pages: 2 },
  { role: 'external verifier', roleId: 10, may: '', edits: [], pages: 2 },
])('gives a $role the rights of the role', ({ roleId, may, edits, pages }) => {
  const rights = UserModel.determineFeatureAccess({ roleId, supplierId: 0 });
  const granted = [
    rights.editSite && rights.voidWorkflow && 'manage',
    rights.accessStaffList && rights.viewOtherUsersSavedForms && 'see',
    rights.canCreateTrainingTasks && 'train',
  ];
  expect(granted.filter(Boolean).join(' ')).toBe(may);
  expect([...new Set(rights.roleIdsUserCanEdit)].sort((a, b) => a - b)).toEqual(edits);
  expect(openPages(rights)).toEqual(everyPage);
  expect(openPages(UserModel.determineFeatureAccess({ roleId, supplierId: 5 }))).toHaveLength(pages);
});

const openPages = ({ pageAccess }: UserFeatures) =>
  Object.keys(pageAccess).filter(page => pageAccess[page as keyof PageAccess]);

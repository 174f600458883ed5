import { expect, it } from 'vitest';
import english from '../../assets/i18n/en.json';
import { UserModel } from '../signin/user';
import { menuPages } from './menu-pages';

const texts: Record<string, string> = english.menuPage;

it.each([
  [
    'a field worker of a supplier in Kelvo',
    true,
    { roleId: 3, supplierId: 9 },
    'Home, To Do - Checklists, Tasks, Messages, Saved Forms, Resources, Profile, Settings',
  ],
  [
    'an admin in Kelvo',
    true,
    { roleId: 2, supplierId: null },
    'Home, To Do - Checklists, Tasks, Messages, Saved Forms, Sites, Suppliers, Resources, Equipment, Users, Settings',
  ],
  [
    'a field worker in Ostrel',
    false,
    { roleId: 3, supplierId: null },
    'Diary - Checklists, Tasks (Actions), Dashboard, Messages, Saved Forms, Suppliers, Resources, Equipment, Staff, Settings',
  ],
])('leads %s to their pages', (_, isKelvo, user, expected) => {
  const pages = menuPages(isKelvo, UserModel.determineFeatureAccess(user));
  expect(pages.map(({ label }) => texts[label.replace('menuPage.', '')]).join(', ')).toBe(expected);
});

import { expect, it } from 'vitest';
import type { Staff } from '../people/staff';
import type { User } from '../signin/user';
import type { Bulletin } from './bulletin';
import { messagesOf, recipientOf } from './messages';

const me = { userId: 7, staffId: 70 } as User;

it.each<[string, Partial<Bulletin>, boolean]>([
  ['to everybody', {}, true],
  ['to me', { targetUserId: 7 }, true],
  ['to somebody else', { targetUserId: 12, staffId: 70 }, false],
  ['to several, with me', { concatenatedTargetUserIds: '12,x,7' }, true],
  ['to several others', { concatenatedTargetUserIds: '12,77' }, false],
  ['to me, who had no account then', { staffId: 70 }, true],
  ['to somebody without an account', { staffId: 71 }, false],
  ['that I have sent', { targetUserId: 12, createdByUserId: 7 }, true],
  ['that is an action', { targetUserId: 7, isAction: true }, false],
])('shows a message %s: %o', (_, fields, isShown) => {
  expect(messagesOf([{ bulletinId: 1, message: '', ...fields }], me, null)).toHaveLength(isShown ? 1 : 0);
});

const staffList = [
  { staffId: 71, userId: 12, firstName: 'Ana', lastName: 'Silva' },
  { staffId: 72, userId: 13, firstName: 'Tom', lastName: 'Reed' },
] as Staff[];

it.each<[string, Partial<Bulletin>, (Staff[] | null)?]>([
  ['Everyone', {}],
  ['Ana Silva', { targetUserId: 12 }],
  ['Ana Silva, Tom Reed', { concatenatedTargetUserIds: '12,13' }],
  ['Ana Silva and 2 others', { concatenatedTargetUserIds: '12,77,78' }],
  ['2 people', { concatenatedTargetUserIds: '12,13' }, null],
])('says that a message is for %s: %o', (name, fields, staff = staffList) => {
  const [sent] = messagesOf([{ bulletinId: 1, message: '', createdByUserId: 7, ...fields }], me, staff);
  expect(recipientOf(sent)).toBe(name);
});

import { expect, it } from 'vitest';
import type { User } from '../signin/user';
import type { Bulletin } from './bulletin';
import { messagesOf } from './messages';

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

import { expect, it } from 'vitest';
import type { User } from '../signin/user';
import type { Bulletin } from './bulletin';
import { bulletinReducer, type BulletinState } from './bulletin-reducer';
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
  ['that I have sent', { targetUserId: 12, sentByLoggedInUser: true }, true],
  ['that is an action', { targetUserId: 7, isAction: true }, false],
])('shows a message %s: %o', (_, fields, isShown) => {
  expect(messagesOf([{ bulletinId: 1, message: '', ...fields }], me)).toHaveLength(isShown ? 1 : 0);
});

it('keeps a message that was not sent until it is, or turns out to have arrived', () => {
  const sent = [{ bulletinId: 0, message: 'Storm at noon', createdByUserId: 7, publishTime: 1000 }];
  const after = (state: BulletinState | undefined, action: { type: string; [field: string]: unknown }) =>
    bulletinReducer(state, action);
  const failed = after(undefined, { type: 'BULLETIN_BULLETINS_LOAD_ERROR', message: 'Too slow', unsent: sent });
  expect(failed.unsentMessages).toBe(sent);
  const load = (...bulletins: Bulletin[]) =>
    after(failed, { type: 'BULLETIN_BULLETINS_LOADED', bulletins }).unsentMessages;
  expect(load({ ...sent[0], bulletinId: 900, publishTime: 2000 })).toBe(sent);
  expect(load({ ...sent[0], bulletinId: 900 })).toBeNull();
  expect(after(failed, { type: 'BULLETIN_SAVE_BULLETINS', bulletins: sent }).unsentMessages).toBeNull();
});

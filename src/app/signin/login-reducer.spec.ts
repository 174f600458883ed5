import { expect, it } from 'vitest';
import { loginReducer, type LoginState, userReducer, type UserState } from './login-reducer';
import type { User } from './user';

const reduce = (...actions: { type: string; [field: string]: unknown }[]) =>
  actions.reduce<UserState | undefined>(userReducer, undefined)!;
const loaded = (user: Partial<User>) => ({ type: 'USER_LOADED_FROM_SERVER', user });
const scoreOf = (recordDate: number) => JSON.stringify({ recordDate, engagementScore: 50 });
const scores = { type: 'USER_ENGAGEMENT_SCORE_LOADED', engagementRecords: [scoreOf(9), scoreOf(4), 'null', ''] };

it("keeps a user's engagement history when the server sends the user again, and nobody else's", () => {
  const again = reduce(loaded({ userId: 1 }), scores, loaded({ userId: 1, engagementScore: scoreOf(12) }));
  expect(again.user).toMatchObject({
    engagementObject: { recordDate: 12 },
    engagementHistory: [{ recordDate: 4 }, { recordDate: 9 }],
  });
  expect(reduce(loaded({ userId: 1 }), scores, loaded({ userId: 2 })).user?.engagementHistory).toBeNull();
});

it.each(['{oops', '{"recordDate":9}'])(
  'signs a user in whose engagement record cannot be used: %s',
  engagementScore => {
    const { user } = reduce(loaded({ userId: 1, engagementScore }));
    expect([user?.userId, user?.engagementObject]).toEqual([1, undefined]);
  },
);

it('offers the organisations of the account until it signs out', () => {
  const choice = { type: 'USER_MULTIPLE_USER_FROM_DB', userList: [{ userId: 1 }, { userId: 2 }] };
  const leave = (switchingOrg: boolean) => reduce(choice, loaded({ userId: 1 }), { type: 'USER_LOGOUT', switchingOrg });
  expect(leave(true)).toMatchObject({ user: null, multipleUser: choice.userList });
  expect(leave(false).multipleUser).toBeNull();
});

it('tells nobody at the sign-in page what failed for whoever has signed out', () => {
  const state = [{ type: 'USER_LOAD_ERROR', message: 'No score' }, { type: 'USER_LOGOUT' }].reduce<
    LoginState | undefined
  >(loginReducer, undefined);
  expect(state?.loginMessage).toBeNull();
});

it('stays signed in at the identity service when the organisation is switched', () => {
  const firebaseUser = { uid: 'maya' };
  const leave = (switchingOrg: boolean) =>
    [
      { type: 'USER_FIREBASE_LOGGED_IN', firebaseUser },
      { type: 'USER_LOGOUT', switchingOrg },
    ].reduce<LoginState | undefined>(loginReducer, undefined)?.fireBaseUser;
  expect([leave(true), leave(false)]).toEqual([firebaseUser, null]);
});

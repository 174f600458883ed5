import type { CloudUser } from '../services/identity-service';
import { Logger, LogLevel } from '../services/logger';
import { isSame } from '../services/same-list';
import { number, record } from '../services/shape';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { DEFAULT_USER_FEATURES, type EngagementRecord, type User, type UserFeatures, UserModel } from './user';

export interface UserState {
  user: User | null;
  /** The account's users, one for each organisation, when there are several. */
  multipleUser: User[] | null;
  userFeatures: UserFeatures;
  /** The last time that the app asked how much the user takes part. */
  engagementLoadFailed: boolean;
}

export interface LoginState {
  /** The push-messaging token last registered for this device. */
  fcmToken: string | null;
  /** Why the last sign-in failed: a title, "|" and a text, or a text alone. */
  loginMessage: string | null;
  fireBaseUser: CloudUser | null;
}

export const userReducer = combineReducers({
  user: leafReducer<UserState['user']>(null, {
    USER_LOADED_FROM_SERVER: (held, { user }) => signedIn(held, user),
    USER_RENEWED: (held, { user }) => unlessSame(held, signedIn(held, user)),
    USER_MULTIPLE_USER_FROM_DB: () => null,
    ORGANISATION_USER_SAVED: (held, { user }) => (user ? signedIn(held, user) : held),
    USER_ENGAGEMENT_SCORE_LOADED: (held, { engagementRecords }) => held && withEngagement(held, engagementRecords),
    STAFF_ADDED: (held, { selectedStaff }) => renamed(held, selectedStaff),
    USER_NEW_USER_CREATED: (held, { user }) => renamed(held, user),
    USER_SAVED_MOBILE_SETTINGS: (held, { updatedUser }) =>
      isSameUser(held, updatedUser) ? { ...held, mobileSettings: updatedUser.mobileSettings } : held,
    USER_LOGOUT: () => null,
  }),
  multipleUser: leafReducer<UserState['multipleUser']>(null, {
    USER_MULTIPLE_USER_FROM_DB: (_, { userList }) => userList,
    USER_RENEWED: (_, { userList }) => userList,
    // somebody else may have signed in since
    USER_LOADED_FROM_SERVER: (users, { user }) => (users?.some(({ userId }) => userId === user.userId) ? users : null),
    USER_SAVED_MOBILE_SETTINGS: (users, { updatedUser }) =>
      users?.map(user =>
        isSameUser(user, updatedUser) ? { ...user, mobileSettings: updatedUser.mobileSettings } : user,
      ) ?? null,
    USER_LOGOUT: (users, { switchingOrg }) => (switchingOrg ? users : null),
  }),
  userFeatures: leafReducer<UserState['userFeatures']>(DEFAULT_USER_FEATURES, {
    USER_LOADED_FROM_SERVER: (_, { user }) => UserModel.determineFeatureAccess(user),
    USER_RENEWED: (features, { user }) => unlessSame(features, UserModel.determineFeatureAccess(user)),
    USER_MULTIPLE_USER_FROM_DB: () => DEFAULT_USER_FEATURES,
    ORGANISATION_USER_SAVED: (features, { user }) => (user ? UserModel.determineFeatureAccess(user) : features),
    USER_LOGOUT: () => DEFAULT_USER_FEATURES,
  }),
  engagementLoadFailed: leafReducer<UserState['engagementLoadFailed']>(false, {
    USER_LOAD_ENGAGEMENT_SCORE: () => false,
    USER_LOAD_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
});

export const loginReducer = combineReducers({
  fcmToken: leafReducer<LoginState['fcmToken']>(null, {
    USER_REGISTER_TOKEN: (_, { fcmToken }) => fcmToken,
  }),
  loginMessage: leafReducer<LoginState['loginMessage']>(null, {
    USER_FIREBASE_LOGIN: () => null,
    USER_FIREBASE_LOGIN_ERROR: (_, { message }) => message,
    USER_LOAD_ERROR: (_, { message }) => message,
    // what failed meanwhile is no news for whoever signs in next
    USER_LOGOUT: () => null,
  }),
  fireBaseUser: leafReducer<LoginState['fireBaseUser']>(null, {
    USER_FIREBASE_LOGGED_IN: (_, { firebaseUser }) => firebaseUser,
    USER_LOGOUT: (account, { switchingOrg }) => (switchingOrg ? account : null),
  }),
});

const unlessSame = <Value>(held: Value, renewed: Value) => (isSame(held, renewed) ? held : renewed);

function isSameUser(held: User | null, other: { userId: number } | null): held is User {
  return !!other?.userId && held?.userId === other.userId;
}

function renamed(held: User | null, person: { userId: number; firstName: string; lastName: string } | null) {
  return person && isSameUser(held, person)
    ? { ...held, firstName: person.firstName, lastName: person.lastName }
    : held;
}

/** The server sends only the current engagement record, so the history is carried over for the same user. */
function signedIn(held: User | null, user: User): User {
  const { engagementScore } = user;
  return {
    ...user,
    engagementObject: engagementScore ? parseEngagement([engagementScore])[0] : null,
    engagementHistory: isSameUser(held, user) ? (user.engagementHistory ?? held.engagementHistory ?? null) : null,
  };
}

function withEngagement(held: User, engagementRecords: string[]): User {
  if (!engagementRecords.length) return { ...held, engagementHistory: held.engagementHistory ?? [] };
  const history = parseEngagement(engagementRecords);
  return {
    ...held,
    engagementScore: engagementRecords[0],
    engagementObject: history[0],
    engagementHistory: history.toSorted((a, b) => a.recordDate - b.recordDate),
  };
}

const engagementRecord = record<EngagementRecord>({ recordDate: number, engagementScore: number });

/** A month that cannot be read costs no other. */
function parseEngagement(texts: string[]): EngagementRecord[] {
  return texts.flatMap(text => {
    try {
      return engagementRecord(JSON.parse(text), 'engagement');
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'user-state-reducer', 'userStateReducer', 'ERROR parsing engagementObject', error);
      return [];
    }
  });
}

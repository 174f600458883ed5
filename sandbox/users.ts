import type { Staff } from '../src/app/people/staff';
import type { EngagementRecord, NewUser, User } from '../src/app/signin/user';
import { makeAccount, uidOf } from './accounts.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import type { DemoAccount } from './demo-accounts.ts';
import { newId } from './ids.ts';
import type { Sketch } from './organisation-sketches.ts';

const contractorRole = 6;

/** Whom a user may invite, by their roles. */
const invitedRoles: Record<number, number[]> = {
  2: [2, 3, 4, 6, 7, 10, 12, 13],
  4: [3, 6, 12, 13],
  7: [3, 6, 13],
  12: [3, 6, 13],
  13: [3, 6, 12],
};

/** The records that an organisation's people have in it. */
export const makeUsers = ({ organisationId, firstId, organisation }: Sketch, people: DemoAccount[], now: number) =>
  people
    .filter(person => person.organisations.includes(organisation.tradingName))
    .map(({ email, roleId }, index): User => {
      const userId = firstId + 700 + index;
      return {
        userId,
        firebaseId: uidOf(email),
        ...nameFrom(email),
        email,
        organisationId,
        organisationName: organisation.tradingName,
        staffId: firstId + index,
        roleId,
        supplierId: roleId === contractorRole ? firstId : null,
        mobileSettings: null,
        avatarPath: null,
        phone: `+64 21 555 0${100 + index}`,
        externalId: null,
        engagementScore: JSON.stringify(engagementHistory(userId, now)[0]),
      };
    });

function nameFrom(email: string) {
  const [firstName, lastName] = email
    .split(/[.@]/)
    .slice(0, 2)
    .map(name => name[0].toUpperCase() + name.slice(1));
  return { firstName, lastName };
}

/** Thirteen months, this one first. */
const engagementHistory = (userId: number, now: number): EngagementRecord[] =>
  Array.from({ length: 13 }, (_, month) => {
    const activeDays = 15 + ((userId + month) % 5);
    return {
      recordDate: new Date(now).setMonth(new Date(now).getMonth() - month, 1),
      engagementScore: 70 + ((userId * 7 + month * 5) % 29),
      checkIns: activeDays,
      checkOuts: activeDays,
      completedForms: activeDays * 3,
      draftForms: month % 2,
      hazardAcknowledges: activeDays - 1,
      activeDays,
    };
  });

const findUser = ({ world, organisationId }: Call, userId: number) => {
  const user = world.users.find(user => user.userId === userId && user.organisationId === organisationId);
  if (!user) {
    throw new Refusal(404, 'Your organisation has no such user');
  }
  return user;
};

/** Signs for the organisation like everybody else, once a PIN and a signature are chosen where they are needed. */
const newcomer = ({ userId, staffId, organisationId, ...user }: User, now: number): Staff => ({
  staffId: staffId!,
  userId,
  organisationId,
  firstName: user.firstName,
  lastName: user.lastName,
  initials: user.firstName[0] + user.lastName[0],
  pin: null,
  signature: null,
  address: null,
  phone: user.phone,
  email: user.email,
  roleId: user.roleId,
  supplierId: user.supplierId,
  position: null,
  employer: null,
  startDate: now,
  staffTrainings: [],
  avatarPath: null,
  engagementScore: null,
});

export const userCalls: Calls = {
  'GET /api/users/engagementScore': call => {
    const { userId } = findUser(call, Number(call.query.userId));
    return engagementHistory(userId, call.world.now).map(record => JSON.stringify(record));
  },

  // a role or an organisation is not for the person to choose
  'POST /api/users': ({ user, body }) => {
    const { userId, firstName, lastName, phone, avatarPath } = body as User;
    if (userId !== user.userId) {
      throw new Refusal(403, 'You may change only your own profile');
    }
    return Object.assign(user, { firstName, lastName, phone, avatarPath });
  },

  'POST /api/users/createUser': ({ world, organisationId, user, body }) => {
    const { firstName, lastName, organisationName, roleId, supplierId, ...sent } = body as NewUser;
    const email = sent.email?.toLowerCase();
    if (!invitedRoles[user.roleId]?.includes(roleId)) {
      throw new Refusal(403, 'You may not invite somebody with this role');
    }
    if (!firstName || !lastName || !email || !/^\S+@\S+\.\S+$/.test(email)) {
      throw new Refusal(400, 'A user needs a name and an email address');
    }
    if (world.users.some(other => other.email === email && other.organisationId === organisationId)) {
      throw new Refusal(400, 'There is a user with that email already');
    }
    const account = world.accounts.find(account => account.email === email) ?? makeAccount(world.edition, email);
    if (!world.accounts.includes(account)) {
      world.accounts.push(account);
    }
    const created: User = {
      userId: newId(),
      firebaseId: account.uid,
      firstName,
      lastName,
      email,
      organisationId,
      organisationName,
      staffId: newId(),
      roleId,
      supplierId,
      mobileSettings: null,
      avatarPath: null,
      phone: null,
      externalId: null,
      engagementScore: null,
    };
    world.users.push(created);
    world.staffs.push(newcomer(created, world.now));
    world.messages.push({
      to: email,
      text: `Welcome to ${organisationName}. Follow this link to choose your password`,
      at: Date.now(),
    });
    return created;
  },

  'POST /api/users/firebaseMessaging': ({ user, body }) => {
    const { id } = body as { id: number };
    if (id !== user.userId) {
      throw new Refusal(403, 'You may register only a device of your own');
    }
    return { registered: true };
  },

  'POST /api/users/mobileSettings': ({ user, body }) => {
    const { userId, mobileSettings } = body as { userId: number; mobileSettings: string };
    if (userId !== user.userId) {
      throw new Refusal(403, 'You may change only your own settings');
    }
    return Object.assign(user, { mobileSettings });
  },
};

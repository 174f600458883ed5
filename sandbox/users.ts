import type { EngagementRecord, User } from '../src/app/signin/user';
import { uidOf } from './accounts.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import type { DemoAccount } from './demo-accounts.ts';
import type { Sketch } from './organisation-sketches.ts';

const WEEK = 7 * 24 * 3_600_000;
const contractorRole = 6;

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

/** Twelve weeks, this one first. */
const engagementHistory = (userId: number, now: number): EngagementRecord[] =>
  Array.from({ length: 12 }, (_, week) => {
    const activeDays = 3 + ((userId + week) % 3);
    return {
      recordDate: now - week * WEEK,
      engagementScore: 70 + ((userId * 7 + week * 5) % 29),
      checkIns: activeDays,
      checkOuts: activeDays,
      completedForms: activeDays * 3,
      draftForms: week % 2,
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

export const userCalls: Calls = {
  'GET /api/users/engagementScore': call => {
    const { userId } = findUser(call, Number(call.query.userId));
    return engagementHistory(userId, call.world.now).map(record => JSON.stringify(record));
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

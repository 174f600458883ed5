import type { Staff } from '../people/staff';
import { StaffModel } from '../people/staff-model';
import type { User } from '../signin/user';
import { findBy } from '../store/find-by';
import { type Bulletin, BulletinType } from './bulletin';

const SECOND_MSECS = 1000;

const findByUserId = findBy<Staff, 'userId'>('userId');

/**
 * What somebody reads under Messages: what they have sent, and what was sent to them or to everybody. Says of each who
 * has sent it and whom it is for, as far as the staff list is there to tell.
 */
export const messagesOf = (
  bulletins: readonly Bulletin[] | null,
  user: User | null,
  staffList: readonly Staff[] | null,
): Bulletin[] =>
  user
    ? (bulletins ?? [])
        .filter(bulletin => !bulletin.isAction && concerns(bulletin, user))
        .map(bulletin => describePeople(bulletin, user, staffList))
    : [];

function describePeople(bulletin: Bulletin, user: User, staffList: readonly Staff[] | null): Bulletin {
  const find = (userId?: number | null) => (userId ? findByUserId(staffList, userId) : undefined);
  const { createdByUserId, staffName } = bulletin;
  const sentByLoggedInUser = createdByUserId === user.userId;
  const targets = targetsOf(bulletin);
  const names = targets.map(userId => StaffModel.displayName(find(userId))).filter(Boolean);
  return {
    ...bulletin,
    sentByLoggedInUser,
    sentByUserAvatarPath: (sentByLoggedInUser ? user : find(createdByUserId))?.avatarPath,
    targetUserName: staffName || nameAll(names, targets.length - names.length),
  };
}

/** The users that a message is for; none when it is for everybody. */
const targetsOf = ({ concatenatedTargetUserIds, targetUserId }: Bulletin): number[] => [
  ...new Set([targetUserId ?? 0, ...(concatenatedTargetUserIds ?? '').split(',').map(Number)].filter(Boolean)),
];

/** Those without a name are counted. */
function nameAll(names: string[], others: number): string {
  if (!others) return names.join(', ');
  if (!names.length) return others > 1 ? `${others} people` : 'One person';
  return `${names.join(', ')} and ${others > 1 ? `${others} others` : 'one other'}`;
}

function concerns(bulletin: Bulletin, { staffId, userId }: User): boolean {
  if (bulletin.createdByUserId === userId) return true;
  if (bulletin.targetUserId || bulletin.concatenatedTargetUserIds) return targetsOf(bulletin).includes(userId);
  // one to somebody who had no account is for nobody else
  return !bulletin.staffId || bulletin.staffId === staffId;
}

/** The same text from and to the same person. */
export const isSameLetter = (one: Bulletin, other: Bulletin): boolean =>
  one.createdByUserId === other.createdByUserId &&
  (one.targetUserId || null) === (other.targetUserId || null) &&
  (one.staffId || null) === (other.staffId || null) &&
  one.message.trim() === other.message.trim();

/** Whether the server has a message, which it knows by when that was sent: some servers keep no fractions of a second. */
export const hasArrived = (letter: Bulletin, list: readonly Bulletin[] | null): boolean =>
  !!list?.some(
    record =>
      isSameLetter(letter, record) && Math.abs(Number(record.publishTime) - Number(letter.publishTime)) < SECOND_MSECS,
  );

/** Whatever somebody has written without a type was written on the web. */
export const typeOfMessage = ({ createdByUserId, type }: Bulletin): BulletinType | undefined =>
  type ?? (createdByUserId ? BulletinType.MANUAL_WEB : undefined);

export const recipientOf = ({ staffName, targetUserName }: Bulletin): string =>
  targetUserName || staffName || 'Everyone';

export const senderOf = ({ firstName, lastName }: Bulletin): string =>
  firstName && lastName ? `${firstName} ${lastName}` : '';

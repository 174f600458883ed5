import type { User } from '../signin/user';
import { type Bulletin, BulletinType } from './bulletin';

/** What somebody reads under Messages: what they have sent, and what was sent to them or to everybody. */
export const messagesOf = (bulletins: readonly Bulletin[] | null, user: User | null): Bulletin[] =>
  (bulletins ?? []).filter(bulletin => !bulletin.isAction && !!user && concerns(bulletin, user));

function concerns(bulletin: Bulletin, { staffId, userId }: User): boolean {
  const { concatenatedTargetUserIds, sentByLoggedInUser, targetUserId } = bulletin;
  if (sentByLoggedInUser) return true;
  if (targetUserId || concatenatedTargetUserIds) {
    return targetUserId === userId || !!concatenatedTargetUserIds?.split(',').some(id => Number(id) === userId);
  }
  // one to somebody who had no account is for nobody else
  return !bulletin.staffId || bulletin.staffId === staffId;
}

/** Whatever somebody has written without a type was written on the web. */
export const typeOfMessage = ({ createdByUserId, type }: Bulletin): BulletinType | undefined =>
  type ?? (createdByUserId ? BulletinType.MANUAL_WEB : undefined);

export const recipientOf = ({ staffName, targetUserName }: Bulletin): string =>
  targetUserName || staffName || 'Everyone';

export const senderOf = ({ firstName, lastName }: Bulletin): string =>
  firstName && lastName ? `${firstName} ${lastName}` : '';

import { Logger, LogLevel } from '../services/logger';
import type { Modals } from '../services/modals';
import { Configuration } from '../store/configuration';
import type { Staff } from './staff';

/** What a PIN is asked for. */
export const PinModeEnum = {
  /** Choose a new one. */
  setUp: 0,
  /** Whoever signs picks their name first, and sees their signature. */
  signing: 1,
  /** The same for whoever opens protected content, without the signature. */
  logIn: 2,
  change: 3,
  /** The PIN of a site, not of a person. */
  sitePinEntering: 4,
  delete: 5,
  /** No PIN at all: the pad is a keyboard for numbers. */
  numeric: 6,
} as const;
export type PinModeEnum = (typeof PinModeEnum)[keyof typeof PinModeEnum];

/** In place of the name of somebody who has left. */
export const NOT_ON_THE_LIST = 'Not on the staff list';

export class StaffModel {
  static displayName(staff: Pick<Staff, 'firstName' | 'lastName'> | null | undefined): string {
    return [staff?.firstName, staff?.lastName].filter(Boolean).join(' ');
  }

  /** Orders by first name, whatever its letter case. */
  static compareFirstName(a: Staff, b: Staff): -1 | 0 | 1 {
    const nameA = (a.firstName ?? '').toUpperCase();
    const nameB = (b.firstName ?? '').toUpperCase();
    return nameA < nameB ? -1 : nameA > nameB ? 1 : 0;
  }

  static newStaff(organisationId: number): Staff {
    return {
      staffId: -1,
      userId: -1,
      organisationId,
      firstName: '',
      lastName: '',
      initials: '',
      pin: '',
      signature: null,
      address: null,
      phone: null,
      email: null,
      roleId: Configuration.TABLET_ROLE_ID,
      supplierId: null,
      position: null,
      employer: null,
      startDate: Date.now(),
      staffTrainings: null,
      avatarPath: null,
      engagementScore: null,
    };
  }

  /** Who signs: the user, or whoever enters their PIN where one is asked for. Nobody when that was cancelled. */
  static getStaffPinSigning(...user: SignOffUser): Promise<Staff | undefined> {
    return signOff(PinModeEnum.signing, 'signed', ...user);
  }

  /** Who opens protected content; decided as for signing. */
  static getStaffPinAuthorise(...user: SignOffUser): Promise<Staff | undefined> {
    return signOff(PinModeEnum.logIn, 'authorise', ...user);
  }

  /** Who deletes something that others may miss; decided as for signing. */
  static getStaffPinDeleting(...user: SignOffUser): Promise<Staff | undefined> {
    return signOff(PinModeEnum.delete, 'deleted', ...user);
  }
}

type SignOffUser = [
  isPinRequired: boolean,
  modals: Modals,
  staffList: Staff[] | null,
  userStaffId: number | null | undefined,
];

async function signOff(
  pinMode: PinModeEnum,
  purpose: string,
  ...[isPinRequired, modals, staffList, userStaffId]: SignOffUser
): Promise<Staff | undefined> {
  const own = userStaffId ? staffList?.find(({ staffId }) => staffId === userStaffId) : undefined;
  // somebody has to sign, also for a user whom the roster does not know
  const takesPin = isPinRequired || !own;
  const staff = takesPin ? await askForPin(pinMode, modals, isPinRequired ? null : userStaffId) : own;
  Logger.log(LogLevel.INFO, 'staff', 'signOff', `${purpose} using ${takesPin ? 'selected' : 'logged in'} user`);
  return staff;
}

async function askForPin(
  pinMode: PinModeEnum,
  modals: Modals,
  userStaffId: number | null | undefined,
): Promise<Staff | undefined> {
  const load = async () => (await import('./pin-entry.component')).PinEntryComponent;
  return (await modals.open<Staff>('PIN', load, { pinMode, userStaffId })).data;
}

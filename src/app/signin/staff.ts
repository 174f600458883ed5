import type { ModalController } from '@ionic/angular/modal-controller';
import { Logger, LogLevel } from '../services/logger';
import { Configuration } from '../store/configuration';
import type { EngagementRecord } from './user';

/** A person on the roster, who signs answers with initials, a PIN and a signature; not an account. */
export interface Staff {
  /** -1 until saved. */
  staffId: number;
  /** The same person's account, -1 for none. */
  userId: number;
  organisationId: number;
  firstName: string;
  lastName: string;
  initials: string;
  /** Four digits; empty when none is set. */
  pin: string | null;
  /** Image source. */
  signature: string | null;
  address: string | null;
  phone: string | null;
  email: string | null;
  roleId: number;
  supplierId: number | null;
  /** The user groups of the person, joined by commas. */
  position: string | null;
  /** The job title. */
  employer: string | null;
  /** Epoch milliseconds; as a decimal text after an edit. */
  startDate: number | string;
  staffTrainings: StaffTraining[] | null;
  avatarPath?: string | null;
  /** JSON text of an `EngagementRecord`. */
  engagementScore?: string | null;
  /** Kept on the device only: `engagementScore`, parsed. */
  engagementObject?: EngagementRecord | null;
  lastModifiedByUserId?: number;
}

export interface StaffTraining {
  staffTrainingId: number;
  resourceId: number;
  resourceName: string;
  whenCreated: number;
}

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

export class StaffModel {
  static displayName(staff: Pick<Staff, 'firstName' | 'lastName'> | null | undefined): string {
    return [staff?.firstName, staff?.lastName].filter(Boolean).join(' ');
  }

  /** Orders by first name, whatever its letter case. */
  static compareFirstName(a: Staff, b: Staff): -1 | 0 | 1 {
    const [nameA, nameB] = [a, b].map(staff => (staff.firstName ?? '').toUpperCase());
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
}

type SignOffUser = [
  isPinRequired: boolean,
  modalController: ModalController,
  staffList: Staff[] | null,
  userStaffId: number | null | undefined,
];

async function signOff(
  pinMode: PinModeEnum,
  purpose: string,
  ...[isPinRequired, modalController, staffList, userStaffId]: SignOffUser
): Promise<Staff | undefined> {
  const takesPin = isPinRequired || !userStaffId;
  const staff = takesPin
    ? await askForPin(pinMode, modalController)
    : staffList?.find(({ staffId }) => staffId === userStaffId);
  Logger.log(LogLevel.INFO, 'staff', 'signOff', `${purpose} using ${takesPin ? 'selected' : 'logged in'} user`);
  return staff;
}

async function askForPin(pinMode: PinModeEnum, modalController: ModalController): Promise<Staff | undefined> {
  const { PinEntryComponent } = await import('./pin-entry.component');
  const modal = await modalController.create({ component: PinEntryComponent, componentProps: { pinMode } });
  await modal.present();
  const { data } = await modal.onWillDismiss<Staff>();
  return data;
}

import type { EngagementRecord } from '../signin/user';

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
  avatarPath: string | null;
  /** JSON text of an `EngagementRecord`. */
  engagementScore: string | null;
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

import { Injectable } from '@angular/core';
import { EVERY_SUPPLIER } from '../people/supplier-access';
import type { Organisation } from '../signin/organisation';

/** One of the organisation's locations; the signed-in user works in one of them at a time. */
export interface Site {
  siteId: number;
  organisationId: number;
  name: string;
  address: string;
  category: string;
  phoneNumber: string | null;
  contactName: string;
  notes: string;
  entryNotes: string | null;
  projectManager: string | null;
  safetyManager: string | null;
  isActive: boolean;
  /** Four digits that a user must enter before the site opens. */
  pin: string | null;
  latitude: number | null;
  longitude: number | null;
  scheduledStart: unknown;
  scheduledEnd: unknown;
  externalId: unknown;
  status: unknown;
  /** Initial form ids joined by commas. */
  pinnedInitialFormIds: string | null;
  email: string | null;
  /** The site's public code, for its visitor register. */
  siteCode: string | null;
  /** Supplier ids joined by commas; "-1" admits every supplier. */
  allowedSupplierIds: string | null;
  firstAidLocation: string | null;
  assemblyArea: string | null;
  fireFightingEquipmentLocation: string | null;
  medicalCentreName: string | null;
  medicalCentreAddress: string | null;
  medicalCentrePhoneNumber: string | null;
  /** From the device as the crow flies; absent while the position of either is unknown. */
  distanceMetres?: number;
  /** The same as a text in the user's units. */
  distance?: string;
}

/** A site that the server has not saved yet. */
export type NewSite = Omit<Site, 'siteId' | 'organisationId'> & { siteId: null; organisationId?: number };

export interface CheckedInUser {
  firstName: string;
  lastName: string;
  avatarPath: string | null;
  checkInTime: number;
  checkInDistanceToSite: number | null;
}

/** Who is on a site. The state and the device hold one such list, of the site that was looked at last. */
export interface CheckInUserData {
  siteId: number;
  checkInUsers: CheckedInUser[];
  /** Null when neither the server nor the device had the list. */
  lastRefreshed: number | null;
  /** What came of the server's answer, while the list is an earlier one: people may have come and gone. */
  news?: 'awaited' | 'missing';
}

export interface Visitor {
  name: string;
  phoneNumber: string;
  whenVisited: number;
  /** -1 while the visitor is on site. */
  whenDeparted: number;
}

/** The same of visitors, whose register is kept by the site's code. */
export interface CheckInVisitorData {
  siteCode: string;
  checkInVisitors: Visitor[];
  lastRefreshed: number | null;
  news?: 'awaited' | 'missing';
}

@Injectable({ providedIn: 'root' })
export class SiteFactory {
  createSite(organisation: Organisation | null): NewSite {
    return {
      name: '',
      siteId: null,
      organisationId: organisation?.organisationId,
      address: '',
      category: '',
      phoneNumber: null,
      contactName: '',
      notes: '',
      entryNotes: null,
      projectManager: null,
      safetyManager: null,
      isActive: true,
      pin: null,
      latitude: null,
      longitude: null,
      scheduledStart: null,
      scheduledEnd: null,
      externalId: null,
      status: null,
      pinnedInitialFormIds: null,
      email: null,
      siteCode: null,
      allowedSupplierIds: organisation?.allowSuppliersToAccessNewSites ? EVERY_SUPPLIER : null,
      firstAidLocation: null,
      assemblyArea: null,
      fireFightingEquipmentLocation: null,
      medicalCentreName: null,
      medicalCentreAddress: null,
      medicalCentrePhoneNumber: null,
    };
  }
}

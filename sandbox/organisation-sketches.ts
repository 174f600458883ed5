import type { Organisation } from '../src/app/signin/organisation';
import type { Site } from '../src/app/sites/site';
import { catalogueCustomer } from './catalogue.ts';
import type { Edition } from './demo-accounts.ts';
import { scaffoldRegister } from './demo-organisation.ts';

/** An edition has two servers; an account that lives on the other one is sent there. */
export type Region = 'home' | 'abroad';

/** What sets an organisation and its sites apart from others. */
export interface Sketch {
  organisationId: number;
  /** Its records' ids run from here. */
  firstId: number;
  size?: 'large';
  organisation: Pick<Organisation, 'name' | 'tradingName'> & Partial<Organisation>;
  sites: (Pick<Site, 'name' | 'address'> & Partial<Site>)[];
}

export const sketches: Record<Edition, Record<Region, Sketch[]>> = {
  kelvo: {
    home: [
      {
        organisationId: 11,
        firstId: 10_000,
        organisation: {
          name: 'Harbour Works Limited',
          tradingName: 'Harbour Works',
          mobileHomePage: 'checkIn',
          useCheckInFeature: true,
          hasSiteRegister: true,
          screenNudges:
            'A photo says more than a note|Scan the label on a machine to open its record|Walk the site before you sign',
        },
        sites: [
          {
            name: 'Harbour Bridge North',
            address: '4 Princes Street, Northcote Point, Auckland',
            category: 'Bridge',
            contactName: 'Daniel Okafor',
            phoneNumber: '+64 9 555 0134',
            entryNotes: 'Enter by the eastern gate. Hard hat, boots and vest beyond the line.',
            latitude: -36.8237,
            longitude: 174.748,
            pinnedInitialFormIds: String(scaffoldRegister),
            siteCode: 'HBN4',
            projectManager: 'Daniel Okafor',
            safetyManager: 'Maya Reid',
            firstAidLocation: 'Site office, left of the door',
            assemblyArea: 'Car park at the boat ramp',
            fireFightingEquipmentLocation: 'Site office and fuel store',
            medicalCentreName: 'Northcote Point Medical',
            medicalCentreAddress: '12 Queen Street, Northcote Point, Auckland',
            medicalCentrePhoneNumber: '+64 9 555 0190',
          },
          {
            name: 'Wynyard Quarter Apartments',
            address: '22 Daldy Street, Auckland Central',
            category: 'Residential',
            contactName: 'Ines Carver',
            phoneNumber: '+64 9 555 0171',
            latitude: -36.842,
            longitude: 174.755,
            siteCode: 'WQA2',
          },
          {
            name: 'Silo Park Tower',
            address: '10 Beaumont Street, Auckland Central',
            category: 'Commercial',
            contactName: 'Maya Reid',
            notes: 'Restricted: ask the site manager for the PIN.',
            pin: '4826',
            latitude: -36.8403,
            longitude: 174.7526,
            siteCode: 'SPT1',
          },
          {
            name: 'Onewa Road Drainage',
            address: '118 Onewa Road, Northcote, Auckland',
            category: 'Civil',
            contactName: 'Daniel Okafor',
            latitude: -36.8119,
            longitude: 174.7405,
            siteCode: 'ORD7',
          },
          { name: 'Yard and Workshop', address: '', category: 'Depot', contactName: 'Maya Reid', siteCode: 'YRD1' },
          { name: 'Devonport Seawall', address: 'King Edward Parade, Devonport, Auckland', isActive: false },
        ],
      },
      {
        organisationId: 12,
        firstId: 20_000,
        organisation: {
          name: 'Tideway Roading Limited',
          tradingName: 'Tideway Roading',
          mobileHomePage: 'toDoList',
          sitePageName: 'Project',
          supplierLabel: 'Subcontractor',
        },
        sites: [
          {
            name: 'Esmonde Road Resurfacing',
            address: 'Esmonde Road, Takapuna, Auckland',
            category: 'Road',
            contactName: 'Ines Carver',
            latitude: -36.7944,
            longitude: 174.7634,
            siteCode: 'ERR3',
          },
          {
            name: 'Albany Interchange',
            address: 'Oteha Valley Road, Albany, Auckland',
            category: 'Road',
            contactName: 'Ines Carver',
            latitude: -36.7232,
            longitude: 174.7127,
            siteCode: 'ALB9',
          },
        ],
      },
      {
        organisationId: 13,
        firstId: 30_000,
        size: 'large',
        organisation: {
          name: 'Meridian Infrastructure Limited',
          tradingName: 'Meridian Infrastructure',
          mobileHomePage: 'checkIn',
          useCheckInFeature: true,
        },
        sites: Array.from({ length: 250 }, (_, index) => ({
          name: `Section ${index + 1}`,
          address: `${index + 1} Northern Corridor, Auckland`,
          category: 'Road',
          latitude: -36.7 - index / 500,
          longitude: 174.7 + (index % 10) / 100,
          siteCode: `NC${index + 1}`,
        })),
      },
    ],
    abroad: [
      {
        organisationId: 14,
        firstId: 40_000,
        organisation: {
          name: 'Bondi Fitout Pty Ltd',
          tradingName: 'Bondi Fitout',
          country: 'australia',
          countryCode: 'AU',
          ianaTimezone: 'Australia/Sydney',
        },
        sites: [
          {
            name: 'Campbell Parade Hotel',
            address: '178 Campbell Parade, Bondi Beach, Sydney',
            category: 'Hotel',
            contactName: 'Noah Whitfield',
            latitude: -33.8915,
            longitude: 151.2767,
            siteCode: 'CPH1',
          },
        ],
      },
    ],
  },
  ostrel: {
    home: [
      {
        organisationId: 21,
        firstId: 50_000,
        organisation: {
          name: 'Fern & Ember Hospitality Limited',
          tradingName: 'Fern & Ember',
          ...catalogueCustomer,
          screenNudges: 'Cold food stays at 5 °C or below|Wash your hands before you log a temperature',
        },
        sites: [],
      },
      {
        organisationId: 22,
        firstId: 60_000,
        organisation: { name: 'Quayside Kitchens Limited', tradingName: 'Quayside Kitchens' },
        sites: [],
      },
      {
        organisationId: 23,
        firstId: 70_000,
        size: 'large',
        organisation: { name: 'Longtable Group Limited', tradingName: 'Longtable Group' },
        sites: [],
      },
    ],
    abroad: [
      {
        organisationId: 24,
        firstId: 80_000,
        organisation: {
          name: 'Yarra Dining Pty Ltd',
          tradingName: 'Yarra Dining',
          country: 'australia',
          countryCode: 'AU',
          ianaTimezone: 'Australia/Melbourne',
        },
        sites: [],
      },
    ],
  },
};

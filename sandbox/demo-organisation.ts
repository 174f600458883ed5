import type { Site } from '../src/app/sites/site';
import type { User } from '../src/app/signin/user';

/** What the makers of demo data build on: `export function makePeople(organisation: DemoOrganisation)`. */
export interface DemoOrganisation {
  organisationId: number;
  /** Ids of this organisation's records run from here, at most 9,999 of a kind: `firstId + index`. */
  firstId: number;
  edition: 'kelvo' | 'ostrel';
  /** How many records to make: a handful that read like a real organisation's, or the largest real sizes. */
  size: 'demo' | 'large';
  /** None in the food-safety edition. */
  sites: Site[];
  /** Each with the `staffId` of the staff member they are; a contractor works for the first supplier. */
  users: User[];
  /** The moment the sandbox started; history is relative to it. */
  now: number;
}

/** Initial ids of the forms that the server's constants name; each organisation has its own copy of these forms. */
export const systemForms = {
  checkInCheckOut: 901,
  dailyPrestart: 902,
  siteInduction: 903,
  incident: 904,
  reportIncident: 905,
  hazardBoard: 906,
};
/** Pinned at a site, whose people keep it up to date together. */
export const scaffoldRegister = 907;
export const hazardBoardQuestionId = 9061;

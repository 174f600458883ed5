import type { Site } from '../src/app/signin/site';
import type { User } from '../src/app/signin/user';

/** What the makers of demo data build on: `export function makeStaffs(organisation: DemoOrganisation): Staff[]`. */
export interface DemoOrganisation {
  organisationId: number;
  edition: 'kelvo' | 'ostrel';
  /** How many records to make: a handful that read like a real organisation's, or the largest real sizes. */
  size: 'demo' | 'large';
  sites: Site[];
  users: User[];
  /** The moment the sandbox started; history is relative to it. */
  now: number;
}

/*
 * Gives the dashboard's counts their order and their labels, with one list for each edition.
 */
import type { DashboardBucketKey } from './dashboard';

export interface DashboardCard {
  /**
   * Also the field of a statistics row that is summed for the card, so both lists hold the same
   * keys and differ only in labels.
   */
  key: DashboardBucketKey;
  label: string;
}

/** The count cards of the food-safety edition. */
export const OZT_DASHBOARD_CARDS: DashboardCard[] = [
  { key: 'newStaff', label: 'New Staff' },
  { key: 'inductions', label: 'Inductions' },
  { key: 'deliveries', label: 'Deliveries' },
  { key: 'staffSickness', label: 'Staff Sickness' },
  { key: 'complaints', label: 'Complaints' },
  { key: 'incidents', label: 'Incidents' },
];

/** The same counts as the site edition names them. */
export const KVO_DASHBOARD_CARDS: DashboardCard[] = [
  { key: 'newStaff', label: 'New Staff' },
  { key: 'inductions', label: 'Inductions' },
  { key: 'deliveries', label: 'Deliveries' },
  { key: 'staffSickness', label: 'Risk Assessment' },
  { key: 'complaints', label: 'Toolbox Talks' },
  { key: 'incidents', label: 'Incidents' },
];

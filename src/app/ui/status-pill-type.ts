/** The kinds of a status, which decide its colour. */
export const StatusPillType = {
  Positive: 'positive',
  Tentative: 'tentative',
  Critical: 'critical',
  Warning: 'warning',
  Inaccessible: 'inaccessible',
  Neutral: 'neutral',
  Upcoming: 'upcoming',
  New: 'new',
} as const;
export type StatusPillType = (typeof StatusPillType)[keyof typeof StatusPillType];

export const StatusPillLabel = {
  Active: 'active',
  Inactive: 'inactive',
  OutOfService: 'out of service',
  Archived: 'archived',
  ToDo: 'to do',
  New: 'new',
  Completed: 'completed',
  OnHold: 'on hold',
  Cancelled: 'cancelled',
  Overdue: 'overdue',
  Due: 'due',
  InProgress: 'in progress',
  Planned: 'planned',
} as const;
export type StatusPillLabel = (typeof StatusPillLabel)[keyof typeof StatusPillLabel];

export const statusPillBackgroundColours: Record<StatusPillType, string> = {
  positive: 'var(--status-pill-positive)',
  tentative: 'var(--status-pill-tentative)',
  critical: 'var(--status-pill-critical)',
  warning: 'var(--status-pill-warning)',
  inaccessible: 'var(--status-pill-inaccessible)',
  neutral: 'var(--status-pill-neutral)',
  upcoming: 'var(--status-pill-upcoming)',
  new: 'var(--button-bg-selected)',
};

export const statusPillLabelTypes: Record<StatusPillLabel, StatusPillType> = {
  active: 'positive',
  inactive: 'tentative',
  'out of service': 'critical',
  archived: 'inaccessible',
  'to do': 'tentative',
  new: 'new',
  completed: 'positive',
  'on hold': 'inaccessible',
  cancelled: 'inaccessible',
  overdue: 'critical',
  due: 'warning',
  'in progress': 'neutral',
  planned: 'upcoming',
};

/** A known `type` wins over what the label, in any letter case, stands for. */
export function findStatusPillType(label: string, type?: string | null): StatusPillType {
  const types: Partial<Record<string, StatusPillType>> = statusPillLabelTypes;
  const isKnown = type && Object.hasOwn(statusPillBackgroundColours, type);
  return isKnown ? (type as StatusPillType) : (types[label.toLowerCase()] ?? StatusPillType.Neutral);
}

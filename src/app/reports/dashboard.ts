/** What the dashboard counts of one day, week or month. Several rows may belong to one date. */
export interface DashboardStatistic extends Record<DashboardBucketKey, number> {
  /** Start of the period, in epoch milliseconds. */
  date: number;
  completedForms: number;
  requiredForms: number;
}

export type DashboardBucketKey =
  'newStaff' | 'inductions' | 'deliveries' | 'staffSickness' | 'complaints' | 'incidents';

export type PeriodType = 'daily' | 'weekly' | 'monthly';

/** Both ends belong to it; in epoch milliseconds. */
export interface TimeRange {
  start: number;
  end: number;
}

export interface ReportingPeriod {
  /** The name under which it was chosen. */
  period: string;
  /** Of whole days, as the device counts them. */
  timeRange: TimeRange;
  /** A moment of the day that passes where the organisation is; without it, of the device's. */
  today?: number;
}

/** One point of a completion rate series. */
export interface CompletionRatePoint {
  date: number;
  /** The label, and a whole number from 0 to 100. */
  completionPercentage: { name: string; value: number };
  requiredForms: number;
  completedForms: number;
  /** The organisation was closed all through the period. */
  dateInactive?: boolean;
}

export interface InactiveRange {
  startDate: number;
  endDate: number;
}

export interface CardCount {
  name: string;
  value: number;
  key: DashboardBucketKey;
}

export interface StatisticsByPeriod {
  dailyStatistics?: DashboardStatistic[] | null;
  weeklyStatistics?: DashboardStatistic[] | null;
  monthlyStatistics?: DashboardStatistic[] | null;
}

export interface ProcessedDashboardStatistics {
  dailyStatistics: CompletionRatePoint[] | null;
  weeklyStatistics: CompletionRatePoint[] | null;
  monthlyStatistics: CompletionRatePoint[] | null;
  cardCountsForPeriod: CardCount[] | null;
}

/** A temperature that somebody measured and entered. */
export interface ManualTemperature {
  plantCategoryName: string;
  equipmentName: string;
  date: number;
  temperature: number;
}

export interface SensorAdmin {
  sensorId: string;
  name: string;
  organisationId?: number;
}

/** One reading of a wireless temperature sensor. */
export interface SensorReading {
  sensorId: string;
  receivedTime: number;
  temperature: number;
  /** Of the battery; some sensors do not tell. */
  voltage: number | null;
  signalStrength: number;
  /** What relayed the reading. */
  hubId: string;
}

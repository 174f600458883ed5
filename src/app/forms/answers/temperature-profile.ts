/** From minute `x` on, the temperature shall be between the two of `y`; straight lines lead from point to point. */
export interface LimitPoint {
  x: number;
  y: [low: number, high: number];
}

/** The settings of a question, as JSON text among its choices. */
export interface TemperatureProfileSettings {
  sendAlerts: boolean;
  isCoolingProfile: boolean;
  limits: LimitPoint[];
}

/** Added by the server while the profile runs. */
export interface ProfileReading {
  date: number;
  value: number | string;
  /** Where the profile passes a limit point, between two readings. */
  isInterpolated?: boolean;
  limitIndex?: number;
  /** Why the temperature is not as it should be. */
  invalid?: string;
}

/** What the answer keeps, as JSON text. */
export interface TemperatureProfileValue extends TemperatureProfileSettings {
  /** Of the food item; -1 for none and for one that was typed. */
  resourceId: number;
  resourceName: string;
  /** The sensor's label. */
  model: string;
  /** The sensor's id. */
  serialNumber: string;
  values: ProfileReading[];
  profileStartTime: number;
  profileDuration: number;
  profileEndTime: number;
  /** When somebody ended the profile early. */
  cancelled?: number;
  /** Set by the server: some temperature was not as it should be. */
  invalid?: boolean;
  /** Set by the server: the food has reached the target of a cooling profile. */
  autoStop?: boolean;
}

/** A reading as the chart and the table show it. */
export interface ProfileRow {
  date: number;
  /** Minutes since the profile began to count. */
  x: number;
  y: number;
  offset: string;
  isInterpolated: boolean;
  warning: string;
}

const MINUTE = 60_000;

const defaultLimits: LimitPoint[] = [
  { x: 0, y: [10, 20] },
  { x: 15, y: [12, 30] },
  { x: 30, y: [10, 20] },
];

const isLimitPoint = (point: LimitPoint | null) =>
  Number.isFinite(point?.x) && Array.isArray(point?.y) && point.y.length === 2 && point.y.every(Number.isFinite);

const usableLimits = (limits: unknown): LimitPoint[] =>
  Array.isArray(limits) ? (limits as LimitPoint[]).filter(isLimitPoint) : [];

/** Throws for a text that is no JSON. */
export function parseProfileSettings(text: string | null | undefined): TemperatureProfileSettings {
  const settings: Partial<TemperatureProfileSettings> = (text && JSON.parse(text)) || {};
  const limits = usableLimits(settings.limits);
  return {
    limits: limits.length ? limits : defaultLimits,
    sendAlerts: !!settings.sendAlerts,
    isCoolingProfile: !!settings.isCoolingProfile,
  };
}

/** Null for a text that holds no profile. Its limits are those of its day, whatever the question says now. */
export function parseTemperatureProfile(
  text: unknown,
  settings: TemperatureProfileSettings,
): TemperatureProfileValue | null {
  try {
    const profile = (typeof text === 'string' && JSON.parse(text)) as TemperatureProfileValue | null;
    if (!profile || typeof profile !== 'object') return null;
    const limits = usableLimits(profile.limits);
    return {
      ...profile,
      values: Array.isArray(profile.values) ? profile.values.filter(Boolean) : [],
      limits: limits.length ? limits : settings.limits,
      sendAlerts: profile.sendAlerts ?? settings.sendAlerts,
      isCoolingProfile: profile.isCoolingProfile ?? settings.isCoolingProfile,
    };
  } catch {
    return null;
  }
}

/** At which a cooling profile ends. */
export const getTargetTemperature = (limits: readonly LimitPoint[]) =>
  limits.length ? Math.min(...limits.map(({ y }) => y[1])) : 0;

/** Where the profile begins to count. */
export const getTriggerTemperature = ({
  limits,
  isCoolingProfile,
}: Pick<TemperatureProfileSettings, 'limits' | 'isCoolingProfile'>) => limits[0]?.y[isCoolingProfile ? 1 : 0] ?? 0;

export const profileDuration = (limits: readonly LimitPoint[]) => (limits.at(-1)?.x ?? 0) * MINUTE;

/** Not yet at the trigger: hotter when the food cools down, else colder. */
export const isBeforeTrigger = (temperature: number, profile: TemperatureProfileSettings) =>
  profile.isCoolingProfile
    ? temperature > getTriggerTemperature(profile)
    : temperature < getTriggerTemperature(profile);

/** When the profile began to count. */
function findOrigin(profile: TemperatureProfileValue): number {
  const { values, profileStartTime } = profile;
  const start =
    values.find(({ isInterpolated, limitIndex }) => isInterpolated && limitIndex === 0) ??
    values.findLast(({ value }) => isBeforeTrigger(Number(value), profile));
  return start?.date ?? profileStartTime;
}

export function profileRows(profile: TemperatureProfileValue): ProfileRow[] {
  const origin = findOrigin(profile);
  return profile.values.map(({ date, value, isInterpolated, invalid }) => ({
    date,
    x: (date - origin) / MINUTE,
    y: Number(value),
    offset: temperatureProfileOffset(date, origin),
    isInterpolated: !!isInterpolated,
    warning: invalid ?? '',
  }));
}

export function temperatureProfileOffset(date: number, origin: number): string {
  if (date < origin) return '-';
  const minutes = Math.floor((date - origin) / MINUTE);
  const hours = Math.floor(minutes / 60);
  return `+${hours ? `${hours}h ` : ''}${minutes % 60}min`;
}

/** Minutes between two marks of the time axis. */
export function computeTickStep(limits: readonly LimitPoint[], rows: readonly ProfileRow[]): number {
  const longest = [...limits, ...rows].reduce((longest, { x }) => Math.max(longest, x), 0);
  if (longest <= 120) return 15;
  if (longest <= 360) return 30;
  return longest <= 540 ? 60 : 120;
}

/** -75 minutes are "-1:15". */
export function timeFormatting(minutes: number): string {
  const whole = Math.abs(Math.round(minutes));
  const text = `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
  return minutes <= -0.5 ? `-${text}` : text;
}

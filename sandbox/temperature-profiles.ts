import {
  getTargetTemperature,
  getTriggerTemperature,
  isBeforeTrigger,
  type LimitPoint,
  type ProfileReading,
  type TemperatureProfileValue,
} from '../src/app/forms/answers/temperature-profile.ts';
import type { Answer } from '../src/app/forms/engine/form';
import type { World } from './world.ts';

const MINUTE = 60_000;

/** What a remote sensor has measured. */
export interface Reading {
  sensorId: string | number;
  value: number;
  at: number;
}

const isProfile = ({ answerTypeIdentifier, answerText }: Answer) =>
  answerTypeIdentifier === 'Temperature Profile' && !!answerText;

/** An app that sends a profile back may not have seen its latest readings. */
export function keepReadings(held: Partial<Answer>, sent: Answer): Answer {
  if (!held.answerText || !isProfile(sent)) return sent;
  const former: TemperatureProfileValue = JSON.parse(held.answerText);
  const profile: TemperatureProfileValue = JSON.parse(sent.answerText!);
  if (former.profileStartTime !== profile.profileStartTime) return sent;
  const { values, invalid, autoStop } = former;
  return { ...sent, answerText: JSON.stringify({ ...profile, values, invalid, autoStop }) };
}

/** Adds them to the profiles that follow their sensors. */
export function addReadings(world: World, readings: Reading[]): void {
  for (const instance of world.formInstances) {
    for (const answer of (instance.answers ?? []).filter(isProfile)) {
      const profile: TemperatureProfileValue = JSON.parse(answer.answerText!);
      const followed = readings
        .filter(({ sensorId }) => String(sensorId) === profile.serialNumber)
        .sort((one, other) => one.at - other.at)
        .reduce(follow, profile);
      if (followed === profile) continue;
      answer.answerText = JSON.stringify(judge(followed));
      instance.whenLastModified = Date.now();
    }
  }
}

function follow(profile: TemperatureProfileValue, { value, at }: Reading): TemperatureProfileValue {
  const { profileStartTime, profileEndTime, cancelled, autoStop, isCoolingProfile, limits } = profile;
  if (autoStop || at < profileStartTime || at > Math.min(profileEndTime, cancelled ?? Infinity)) return profile;
  return {
    ...profile,
    values: [...profile.values, { date: at, value }],
    autoStop: (isCoolingProfile && value <= getTargetTemperature(limits)) || undefined,
  };
}

/** Says which readings are not as they should be, counted from when the food passes the first limit. */
function judge(profile: TemperatureProfileValue): TemperatureProfileValue {
  const readings = profile.values
    .filter(({ isInterpolated }) => !isInterpolated)
    .sort((one, other) => one.date - other.date);
  const first = readings.findIndex(({ value }) => !isBeforeTrigger(Number(value), profile));
  if (first < 0) return profile;
  const start = first
    ? passing(readings[first - 1], readings[first], getTriggerTemperature(profile))
    : { date: profile.profileStartTime };
  const judged = readings.map(({ date, value }, index): ProfileReading => ({
    date,
    value,
    invalid: index < first ? undefined : warningOf(Number(value), (date - start.date) / MINUTE, profile.limits),
  }));
  const values = first ? [...judged.slice(0, first), start as ProfileReading, ...judged.slice(first)] : judged;
  return { ...profile, values, invalid: values.some(({ invalid }) => invalid) || undefined };
}

/** The moment between two readings at which the food had a temperature. */
function passing(before: ProfileReading, after: ProfileReading, temperature: number): ProfileReading {
  const [from, to] = [Number(before.value), Number(after.value)];
  const date = before.date + ((after.date - before.date) * (temperature - from)) / (to - from);
  return { date: Math.round(date), value: temperature, isInterpolated: true, limitIndex: 0 };
}

function warningOf(temperature: number, minute: number, limits: LimitPoint[]): string | undefined {
  const next = limits.findIndex(({ x }) => x >= minute);
  if (next < 0) return undefined;
  const [from, to] = [limits[Math.max(next - 1, 0)], limits[next]];
  const part = to.x > from.x ? (minute - from.x) / (to.x - from.x) : 0;
  const [low, high] = [0, 1].map(side => from.y[side] + (to.y[side] - from.y[side]) * part);
  if (temperature > high) return `Above ${high.toFixed(1)}°C`;
  return temperature < low ? `Below ${low.toFixed(1)}°C` : undefined;
}

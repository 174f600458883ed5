import { Configuration } from '../../store/configuration';
import type { Question } from '../engine/form';

/** What the answer keeps of its readings, as JSON text. */
export interface ProbeReadingValue {
  /** The probe's name. */
  model: string;
  /** Of the food item; -1 for none and for one that was typed. */
  resourceId: number;
  resourceName: string;
  serialNumber: string;
  values: { date: number; value: string; isManual?: true }[];
}

/** One reading in the editor. Only the selected ones are saved. */
export interface RecordedTemperature {
  isSelected: boolean;
  epochTime: number;
  temperature: number;
  isManual: boolean;
}

type Limits = Partial<Pick<Question, 'lowerLimit' | 'upperLimit' | 'lowerWarning' | 'upperWarning'>>;

/** As people read it: a probe's 74.96 °C is the 75.0 that they see, also for the limits. */
export const roundTemperature = (temperature: number) => Number(temperature.toFixed(1));

function isOutside(temperature: number, lower?: number | null, upper?: number | null): boolean {
  const shown = roundTemperature(temperature);
  return shown < (lower ?? -Infinity) || shown > (upper ?? Infinity);
}

/** Beyond what can be recorded by hand. */
export const isOutOfLimit = (temperature: number, { lowerLimit, upperLimit }: Limits) =>
  isOutside(temperature, lowerLimit, upperLimit);

/** Beyond what needs no explanation. */
export const isOutOfRange = (temperature: number, { lowerWarning, upperWarning }: Limits) =>
  isOutside(temperature, lowerWarning, upperWarning);

/** With one decimal; a little below zero is zero. */
export const temperatureText = (temperature: number) => temperature.toFixed(1).replace('-0.0', '0.0');

export const visibleTemperature = (temperature: number) => `${temperatureText(temperature)}°C`;

const { HIGH_RECORD, LOW_RECORD, ALL_TEMP_RECORD } = Configuration;

/**
 * The readings with one more, newest first, or with the highest or lowest alone.
 * What the probe sends all the time is kept only where every value or an extreme is asked for.
 */
export function addMeasurement(
  recorded: readonly RecordedTemperature[],
  measurement: RecordedTemperature,
  mode: number | null | undefined,
  isRunningValue = false,
): readonly RecordedTemperature[] {
  const [first] = recorded;
  const { temperature } = measurement;
  switch (mode) {
    case HIGH_RECORD:
      return !first || temperature > first.temperature ? [measurement] : recorded;
    case LOW_RECORD:
      return !first || temperature < first.temperature ? [measurement] : recorded;
    case ALL_TEMP_RECORD:
      return [measurement, ...recorded];
    default:
      return isRunningValue ? recorded : [measurement, ...recorded];
  }
}

/** Null for a text that holds no readings. */
export function parseProbeReading(text: unknown): Partial<ProbeReadingValue> | null {
  try {
    const value: unknown = typeof text === 'string' ? JSON.parse(text) : null;
    return value && typeof value === 'object' ? value : null;
  } catch {
    return null;
  }
}

/** In the order in which they were saved. */
export function savedTemperatures(
  saved: Partial<ProbeReadingValue> | null,
  mode?: number | null,
): readonly RecordedTemperature[] {
  const values = Array.isArray(saved?.values) ? saved.values.filter(Boolean) : [];
  const temperatures = values
    .map(({ date, value, isManual }) => ({
      isSelected: true,
      epochTime: date,
      temperature: parseFloat(value),
      isManual: !!isManual,
    }))
    .filter(({ temperature }) => Number.isFinite(temperature));
  if (mode !== HIGH_RECORD && mode !== LOW_RECORD) return temperatures;
  return temperatures.reduce<readonly RecordedTemperature[]>(
    (recorded, temperature) => addMeasurement(recorded, temperature, mode),
    [],
  );
}

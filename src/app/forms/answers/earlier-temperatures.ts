import type { AnswerHistoryEntry } from '../engine/form';
import { parseProbeReading } from './probe-readings';

/** The readings of an earlier answer, from a probe or a sensor, for the history. */
export function earlierTemperatures({ oldText }: AnswerHistoryEntry): string {
  const values = parseProbeReading(oldText)?.values;
  return Array.isArray(values) ? values.map(entry => `${entry?.value}°C`).join(', ') : '';
}

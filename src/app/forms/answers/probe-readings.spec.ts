import { expect, test } from 'vitest';
import { Configuration } from '../../store/configuration';
import {
  addMeasurement,
  isOutOfRange,
  parseProbeReading,
  type RecordedTemperature,
  savedTemperatures,
} from './probe-readings';

const measurement = (temperature: number): RecordedTemperature => ({
  isSelected: true,
  epochTime: 0,
  temperature,
  isManual: false,
});

test.each([
  ['the highest', Configuration.HIGH_RECORD, true, [5]],
  ['the lowest', Configuration.LOW_RECORD, true, [3]],
  ['every value', Configuration.ALL_TEMP_RECORD, true, [4, 5, 3]],
  ['no running value', Configuration.BUTTON_RECORD, true, []],
  ['samples, newest first', Configuration.BUTTON_RECORD, false, [4, 5, 3]],
  ['samples where the mode is unknown', 9, false, [4, 5, 3]],
])('an answer keeps %s', (_, mode, isRunningValue, kept) => {
  const recorded = [3, 5, 4].reduce<readonly RecordedTemperature[]>(
    (recorded, temperature) => addMeasurement(recorded, measurement(temperature), mode, isRunningValue),
    [],
  );
  expect(recorded.map(({ temperature }) => temperature)).toEqual(kept);
});

test('an earlier answer gives its readings back, and nonsense gives none', () => {
  const saved = { values: [{ date: 2, value: '4.0' }, null, { date: 1, value: '3.5', isManual: true }, { value: '' }] };
  expect(savedTemperatures(parseProbeReading(JSON.stringify(saved)))).toEqual([
    { isSelected: true, epochTime: 2, temperature: 4, isManual: false },
    { isSelected: true, epochTime: 1, temperature: 3.5, isManual: true },
  ]);
  for (const text of ['{"values":', '"78"', '{"values":7}', null]) {
    expect(savedTemperatures(parseProbeReading(text))).toEqual([]);
  }
});

test.each([
  [74.96, false],
  [74.94, true],
])('a probe that reads %d°C is below 75: %s', (temperature, isBelow) => {
  expect(isOutOfRange(temperature, { lowerWarning: 75 })).toBe(isBelow);
});

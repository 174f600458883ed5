import { expect, test } from 'vitest';
import type { TemperatureProfileValue } from '../src/app/forms/answers/temperature-profile';
import type { Answer } from '../src/app/forms/engine/form';
import { addReadings, keepReadings } from './temperature-profiles';
import type { World } from './world';

const MINUTE = 60_000;

const answerOf = (changes: object = {}) => {
  const profile = {
    serialNumber: 'K1',
    isCoolingProfile: true,
    limits: [
      { x: 0, y: [0, 60] },
      { x: 120, y: [0, 20] },
    ],
    values: [],
    profileStartTime: 0,
    profileEndTime: 120 * MINUTE,
    ...changes,
  };
  return { answerTypeIdentifier: 'Temperature Profile', answerText: JSON.stringify(profile) } as Answer;
};
const profileIn = (answer: Answer): TemperatureProfileValue => JSON.parse(answer.answerText!);

/** Of the sensor K1, one each half hour. */
function afterReadings(answer: Answer, ...temperatures: number[]): TemperatureProfileValue {
  const readings = temperatures.map((value, index) => ({ sensorId: 'K1', value, at: index * 30 * MINUTE }));
  addReadings({ formInstances: [{ answers: [answer] }] } as unknown as World, readings);
  return profileIn(answer);
}

test('a profile counts from where the food passes its first limit, and warns of what is beyond the band', () => {
  const { values, invalid, autoStop } = afterReadings(answerOf(), 80, 40, 58, 15, 10);
  expect(values).toEqual([
    { date: 0, value: 80 },
    { date: 15 * MINUTE, value: 60, isInterpolated: true, limitIndex: 0 },
    { date: 30 * MINUTE, value: 40 },
    { date: 60 * MINUTE, value: 58, invalid: 'Above 45.0°C' },
    // the target: nothing follows it
    { date: 90 * MINUTE, value: 15 },
  ]);
  expect([invalid, autoStop]).toEqual([true, true]);
});

test.each([
  ['another sensor', { serialNumber: 'K2' }],
  ['a profile that somebody ended', { cancelled: -1 }],
])('%s gets no readings', (_, changes) => {
  expect(afterReadings(answerOf(changes), 80).values).toEqual([]);
});

test('what an app sends back takes no reading away', () => {
  const held = answerOf();
  afterReadings(held, 80, 40);
  const { values, cancelled } = profileIn(keepReadings(held, answerOf({ cancelled: 5 })));
  expect([values.length, cancelled]).toEqual([3, 5]);
});

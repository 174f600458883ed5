import { describe, expect, test } from 'vitest';
import {
  computeTickStep,
  getTargetTemperature,
  parseProfileSettings,
  profileDuration,
  profileRows,
  temperatureProfileOffset,
  type TemperatureProfileValue,
  timeFormatting,
} from './temperature-profile';

const MINUTE = 60_000;
const cooling = {
  isCoolingProfile: true,
  limits: [
    { x: 0, y: [0, 60] },
    { x: 120, y: [0, 21] },
    { x: 360, y: [0, 5] },
  ],
};

test.each([
  [null, 30],
  ['{}', 30],
  ['{"limits":[null,{"x":"soon"},{"x":5,"y":[1]}]}', 30],
  [JSON.stringify(cooling), 360],
])('the settings %s last %i minutes', (text, minutes) => {
  const { limits } = parseProfileSettings(text);
  expect(profileDuration(limits)).toBe(minutes * MINUTE);
});

describe('a profile counts', () => {
  const profile = {
    ...parseProfileSettings(JSON.stringify(cooling)),
    profileStartTime: 0,
    values: [75, 68, 59, 40].map((value, index) => ({ date: (index + 1) * 10 * MINUTE, value: String(value) })),
  } as TemperatureProfileValue;
  const minutesOf = (values: TemperatureProfileValue['values'], more = {}) =>
    profileRows({ ...profile, ...more, values }).map(({ x }) => x);

  test.each([
    ['from the last reading above the trigger', profile.values, {}, [-10, 0, 10, 20]],
    [
      'from where the trigger was passed, if the server tells',
      [...profile.values, { date: 25 * MINUTE, value: 60, isInterpolated: true, limitIndex: 0 }],
      {},
      [-15, -5, 5, 15, 0],
    ],
    ['from its start when no reading was above the trigger', profile.values.slice(2), {}, [30, 40]],
    [
      'from the last reading below the trigger when food is heated',
      [profile.values[3]],
      { isCoolingProfile: false },
      [40],
    ],
  ])('%s', (_, values, more, minutes) => {
    expect(minutesOf(values, more)).toEqual(minutes);
  });

  test('down to its lowest upper limit', () => {
    expect(getTargetTemperature(profile.limits)).toBe(5);
  });
});

test('times are told in hours and minutes', () => {
  expect([-75.4, -0.4, 0, 59.6, 125].map(timeFormatting)).toEqual(['-1:15', '0:00', '0:00', '1:00', '2:05']);
  expect([-1, 0, 45, 65.9].map(minutes => temperatureProfileOffset(minutes * MINUTE, 0))).toEqual([
    '-',
    '+0min',
    '+45min',
    '+1h 5min',
  ]);
  expect([120, 300, 540, 600].map(x => computeTickStep([{ x, y: [0, 0] }], []))).toEqual([15, 30, 60, 120]);
});

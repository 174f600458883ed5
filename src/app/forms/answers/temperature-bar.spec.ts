import { expect, test } from 'vitest';
import { positionOf, temperatureBar } from './temperature-bar';

const bandsOf = (limits: Parameters<typeof temperatureBar>[0]) =>
  temperatureBar(limits).bands.map(({ zone, height }) => `${zone} ${Math.round(height)}`);

test.each([
  [
    'thresholds of all kinds',
    {
      lowerLimit: -5,
      lowerAutoRejectThreshold: -2,
      lowerWarning: 0,
      upperWarning: 5,
      upperAutoRejectThreshold: 8,
      upperLimit: 15,
    },
    ['reject 35', 'warning 15', 'good 25', 'warning 10', 'reject 15'],
  ],
  [
    'a threshold of 0',
    { lowerLimit: -10, lowerAutoRejectThreshold: 0, lowerWarning: 5, upperWarning: 10, upperLimit: 10 },
    ['good 25', 'warning 25', 'reject 50'],
  ],
  ['one warning alone', { lowerWarning: 75 }, ['good 50', 'reject 50']],
  ['no threshold', {}, ['good 100']],
  ['limits the wrong way round', { lowerLimit: 10, upperLimit: 0, upperWarning: 5 }, ['reject 50', 'good 50']],
  ['limits that are the same', { lowerLimit: 4, upperLimit: 4 }, ['good 100']],
])('%s', (_, limits, bands) => {
  expect(bandsOf(limits)).toEqual(bands);
});

test('a temperature has its place on the bar and never leaves it', () => {
  const bar = temperatureBar({ lowerLimit: -5, upperLimit: 15 });
  expect([20, 15, 5, -5, -30].map(temperature => positionOf(temperature, bar))).toEqual([0, 0, 50, 100, 100]);
});

test('thresholds that are close together can all be read', () => {
  const { labels } = temperatureBar({
    lowerLimit: 0,
    upperWarning: 99,
    upperAutoRejectThreshold: 99.5,
    upperLimit: 100,
  });
  expect(labels.map(({ text }) => text)).toEqual(['99.5', '99']);
  expect(labels[1].position - labels[0].position).toBeGreaterThan(8);
});

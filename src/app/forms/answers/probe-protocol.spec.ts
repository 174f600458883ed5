import { describe, expect, test } from 'vitest';
import {
  DISH_TEMP_READING,
  isProbe,
  probeKinds,
  type ProbeType,
  TEMP_TEST_STATUS,
  TEMP_TEST_TEMPERATURE,
} from './probe-protocol';

const read = (type: ProbeType, characteristic: string, bytes: Iterable<number>) =>
  probeKinds[type].notifications[characteristic](new DataView(Uint8Array.from(bytes).buffer));

describe('what a probe sends', () => {
  test.each([
    [[0, 0, 0x20, 0x41], 10],
    [[0, 0, 0x28, 0xc1], -10.5],
    [[0, 0, 0x20], undefined],
    [[0, 0, 0x20, 0x41, 0], undefined],
  ])('temperature %j', (bytes, temperature) => {
    expect(read('TempTest', TEMP_TEST_TEMPERATURE, bytes)).toEqual(
      temperature === undefined ? null : { type: 'Sensor', temperature },
    );
  });

  test.each([
    [[1, 0], 'Button pressed'],
    [[2, 0], 'Shutdown'],
    [[0, 0], undefined],
    [[6, 0], undefined],
    [[1, 1], undefined],
    [[1], undefined],
  ])('status %j', (bytes, notif) => {
    expect(read('TempTest', TEMP_TEST_STATUS, bytes)).toEqual(notif ? { type: 'Notif', notif } : null);
  });

  test.each([
    ['55.1,60.2', 55.1, 60.2],
    ['131,140,f', 55, 60],
    [' 48.5 and more', 48.5, NaN],
    ['??,60,C', NaN, 60],
    ['20,21,K', undefined, undefined],
    ['', undefined, undefined],
  ])('reading "%s"', (text, temperature, max) => {
    expect(read('DishTemp', DISH_TEMP_READING, new TextEncoder().encode(text))).toEqual(
      temperature === undefined ? null : { type: 'Sensor', temperature, max },
    );
  });
});

test.each([
  [{ localName: 'My thermapen Blue 12' }, true],
  [{ manufacturerData: { 305: new DataView(new ArrayBuffer(0)) } }, true],
  [{ localName: 'Headphones', manufacturerData: { 76: new DataView(new ArrayBuffer(2)) } }, false],
  [{}, false],
])('%j is a probe: %s', (result, expected) => {
  expect(isProbe(result)).toBe(expected);
});

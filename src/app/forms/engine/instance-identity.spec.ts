import { expect, it } from 'vitest';
import type { FormInstance } from './form';
import { findById, freeLocalId, isSameInstance, mergeInstances, putPinnedInstance } from './instance-identity';

const instance = (formInstanceId: number | null, localId: number, whenCreatedInMobile?: number) =>
  ({ formInstanceId, localId, whenCreatedInMobile }) as FormInstance;

it.each([
  ['the same id on the server', instance(7, 1), instance(7, 2), true],
  ['the same id on the device, known to the server or not', instance(null, 3), instance(7, 3), true],
  ['two on the server that share the id of two devices', instance(7, 3), instance(8, 3), false],
  ['one that waits, and another device’s with its id', instance(null, 3, 1000), instance(8, 3, 2000), false],
  ['one that waits, and what a server of whole seconds has of it', instance(null, 3, 2345), instance(8, 3, 2000), true],
  ['two that were begun in one second', instance(null, 3, 2345), instance(8, 3, 2346), false],
  ['no ids at all', instance(null, 0), instance(null, 0), false],
])('tells instances apart: %s', (_, one, other, isSame) => {
  expect(isSameInstance(one, other)).toBe(isSame);
  expect(isSameInstance(other, one)).toBe(isSame);
  expect(mergeInstances([one], [other])).toEqual(isSame ? [other] : [one, other]);
});

it('lists every instance once, the loaded ones last', () => {
  const held = [instance(1, 1), instance(2, 2), instance(null, 5)];
  const loaded = [instance(2, 2), instance(9, 5), instance(2, 2)];
  expect(mergeInstances(held, loaded)).toEqual([held[0], loaded[0], loaded[1]]);
});

it('finds an instance by the id that it was asked for, not by that of another on its device', () => {
  const list = [instance(900, 500), instance(500, 7)];
  expect([500, 7, 900].map(id => findById(list, id))).toEqual([list[1], list[1], list[0]]);
});

it('leaves the register of one site alone where that of another is saved', () => {
  const registers = [1, 2].map(siteId => ({ ...instance(siteId, siteId), initialFormId: 7, siteId }));
  const saved = { ...instance(9, 9), initialFormId: 7, siteId: 2, pinnedInstance: true };
  expect(putPinnedInstance(registers, saved).map(({ formInstanceId }) => formInstanceId)).toEqual([1, 9]);
});

it('draws a local id that no form has, nor the server has given to one', () => {
  const taken = Array.from({ length: 10_001 }, (_, index) =>
    index % 2 ? instance(null, index + 1) : instance(index + 1, 20_000),
  );
  expect(freeLocalId(taken.slice(0, 5000), null, taken.slice(5000))).toBe(10_002);
});

import { expect, it, vi } from 'vitest';
import type { FormInstance } from '../forms/engine/form';
import type { Bulletin } from './bulletin';
import { bulletinReducer } from './bulletin-reducer';

const bulletin = (bulletinId: number | null, bulletinLocalId?: number, rest: Partial<Bulletin> = {}): Bulletin => ({
  bulletinId,
  ...(bulletinLocalId && { bulletinLocalId }),
  message: `Message ${bulletinId}`,
  ...rest,
});

const initial = bulletinReducer(undefined, { type: '' });
const after = (bulletins: Bulletin[] | null, action: { type: string; [field: string]: unknown }) =>
  bulletinReducer({ ...initial, bulletins }, action).bulletins;

const ids = (bulletins: Bulletin[] | null) => bulletins?.map(held => [held.bulletinId, held.bulletinLocalId]);

it('puts sent messages first, each in the place of the one it is', () => {
  const held = [bulletin(1, 1), bulletin(2, 2), bulletin(null, 57)];
  const saved = [bulletin(900, 57), bulletin(2), bulletin(901, 58), bulletin(902, 59)];
  const merged = after(held, { type: 'BULLETIN_BULLETINS_SAVED', bulletins: saved });
  expect(ids(merged)).toEqual([
    [902, 59],
    [901, 58],
    [1, 1],
    [2, 2],
    [900, 57],
  ]);
  expect(merged![2]).toBe(held[0]);
});

it('keeps two saved records that share a local id', () => {
  const merged = after([bulletin(57, 57)], {
    type: 'BULLETIN_BULLETINS_SAVED',
    bulletins: [bulletin(900, 57), bulletin(901, 57)],
  });
  expect(merged?.map(held => held.bulletinId)).toEqual([901, 900, 57]);
  const read = after(merged, { type: 'BULLETIN_STATUS_UPDATED', bulletin: bulletin(900, 57, { status: 'read' }) });
  expect(read?.map(held => held.status)).toEqual([undefined, 'read', undefined]);
});

it('draws a free number for a record without an id', () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.9999999);
  const merged = after([bulletin(10_001, 10_001), bulletin(1, 1)], {
    type: 'BULLETIN_BULLETINS_SAVED',
    bulletins: [bulletin(null), bulletin(null)],
  });
  expect(merged?.map(held => held.bulletinLocalId)).toEqual([3, 2, 10_001, 1]);
});

it('takes the records of loaded forms in place of those it held of them', () => {
  const held = [bulletin(1, 1, { formInstanceId: 8 }), bulletin(2, 2), bulletin(3, 3, { formInstanceId: 9 })];
  const formInstances: Partial<FormInstance>[] = [
    {
      formInstanceId: 8,
      bulletins: [bulletin(5)],
      answers: [{ questionId: 1, repeatId: 0, bulletins: [bulletin(4)] }],
    },
    { formInstanceId: null, bulletins: [bulletin(6)] },
    { formInstanceId: 12, bulletins: {} as Bulletin[] },
  ];
  const merged = after(held, { type: 'FORM_INSTANCE_LIST_LOADED', formInstances });
  expect(merged?.map(record => record.bulletinId)).toEqual([2, 3, 4, 5, 6]);
  expect(after(merged, { type: 'FORM_INSTANCE_LIST_LOADED', formInstances })).toHaveLength(5);
  expect(after(held, { type: 'FORM_INSTANCE_LIST_LOADED', formInstances: [{ formInstanceId: 10 }] })).toBe(held);
});

it('undoes nothing with a list that was asked for before', () => {
  const asked = { ...initial, bulletins: [bulletin(1, 1), bulletin(2, 2), bulletin(3, 3)] };
  const actions = [
    { type: 'BULLETIN_STATUS_UPDATED', bulletin: bulletin(2, 2, { status: 'read' }) },
    { type: 'BULLETIN_BULLETINS_SAVED', bulletins: [bulletin(4)] },
    { type: 'BULLETIN_SET_LATEST_MSG' },
    { type: 'BULLETIN_LOADED_FROM_PUSH_NOTIFICATION', bulletin: bulletin(5, 5) },
  ];
  const loaded = [bulletin(1, 1, { status: 'read' }), bulletin(2, 2)];
  const state = [...actions, { type: 'BULLETIN_BULLETINS_LOADED', bulletins: loaded, asked }].reduce(
    bulletinReducer,
    asked,
  );
  expect(state.bulletins?.map(held => [held.bulletinId, held.status])).toEqual([
    [5, undefined],
    [4, undefined],
    [1, 'read'],
    [2, 'read'],
  ]);
  expect(state.numOfNewBulletin).toBe(1);
});

it('marks new messages until the user has looked at them', () => {
  const asked = bulletinReducer(initial, { type: 'BULLETIN_SET_LATEST_MSG' });
  const loaded = { type: 'BULLETIN_BULLETINS_LOADED', bulletins: [], asked };
  const loadedElsewhere = { ...loaded, keepsMark: true };
  expect(bulletinReducer(asked, loadedElsewhere).numOfNewBulletin).toBe(1);
  expect(bulletinReducer(asked, loaded).numOfNewBulletin).toBe(0);
});

it('takes from the forms that the device holds only what it does not know yet', () => {
  const held = [bulletin(1, 1, { formInstanceId: 8, status: 'Done' })];
  const copy = { formInstanceId: 8, bulletins: [bulletin(1, 1, { formInstanceId: 8 }), bulletin(2)] };
  const merged = after(held, { type: 'FORM_INSTANCE_LIST_LOADED', formInstances: [copy], fromLocalStore: true });
  expect(merged?.map(record => [record.bulletinId, record.status])).toEqual([
    [1, 'Done'],
    [2, undefined],
  ]);
  const short = { type: 'FORM_INSTANCE_LIST_LOADED', formInstances: [{ formInstanceId: 8 }], isCompact: true };
  expect(after(held, short)).toBe(held);
});

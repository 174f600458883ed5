import type { FormInstance } from '../forms/engine/form';
import { isSame } from '../services/same-list';
import { type Bulletin, BulletinType } from './bulletin';

/** The server's ids tell two saved records apart; one that is not saved yet is known by its local id. */
export function isSameBulletin(held: Bulletin, other: Bulletin): boolean {
  return held.bulletinId && other.bulletinId
    ? held.bulletinId === other.bulletinId
    : !!other.bulletinLocalId && held.bulletinLocalId === other.bulletinLocalId;
}

const HIGHEST_DRAWN_ID = 10_001;

/** What the device knows the record by. One without any id draws a number that no listed record has. */
export function localIdOf(bulletin: Bulletin, isTaken: (localId: number) => boolean): number {
  const known = bulletin.bulletinLocalId || bulletin.bulletinId;
  if (known) {
    return known;
  }
  const drawn = Math.floor(Math.random() * HIGHEST_DRAWN_ID);
  let step = 0;
  while (step < HIGHEST_DRAWN_ID && isTaken(((drawn + step) % HIGHEST_DRAWN_ID) + 1)) {
    step += 1;
  }
  return ((drawn + step) % HIGHEST_DRAWN_ID) + 1;
}

/**
 * Puts each incoming record in the place of the one that it is; those that are new go to the given end of the list.
 * What brings no news changes nothing.
 */
export function mergeBulletins(list: Bulletin[], incoming: Bulletin[], newOnes: 'first' | 'last'): Bulletin[] {
  if (!incoming.length) {
    return list;
  }
  const places = list.map(bulletin => ({ bulletin }));
  const added: typeof places = [];
  const byId = new Map<number, { bulletin: Bulletin }>();
  const byLocalId = new Map<number, { bulletin: Bulletin }>();
  const index = (place: { bulletin: Bulletin }) => {
    const { bulletinId, bulletinLocalId } = place.bulletin;
    if (bulletinId) {
      byId.set(bulletinId, place);
    }
    if (bulletinLocalId) {
      byLocalId.set(bulletinLocalId, place);
    }
  };
  // backwards, so that the first of several wins
  places.toReversed().forEach(index);

  for (const record of incoming.filter(Boolean)) {
    const bulletin = { ...record, bulletinLocalId: localIdOf(record, localId => byLocalId.has(localId)) };
    const candidate = byId.get(bulletin.bulletinId ?? 0) ?? byLocalId.get(bulletin.bulletinLocalId);
    let place = candidate && isSameBulletin(candidate.bulletin, bulletin) ? candidate : undefined;
    if (place) {
      if (!isSame(place.bulletin, bulletin)) place.bulletin = bulletin;
    } else {
      place = { bulletin };
      added.push(place);
    }
    index(place);
  }
  const merged = newOnes === 'first' ? [...added.toReversed(), ...places] : [...places, ...added];
  const isNews = added.length || places.some(({ bulletin }, place) => bulletin !== list[place]);
  return isNews ? merged.map(({ bulletin }) => bulletin) : list;
}

/** Without the items of approvals, which a form instance holds as well. */
export const withoutWorkflows = (bulletins: readonly Bulletin[] | null | undefined): Bulletin[] =>
  (bulletins ?? []).filter(bulletin => bulletin && bulletin.type !== BulletinType.WORKFLOW);

/** Everything raised on a form instance: on its answers, then on the form as a whole. */
export function bulletinsOf({ answers, bulletins }: FormInstance): Bulletin[] {
  return [...(answers ?? []).map(answer => answer.bulletins), bulletins]
    .flatMap(list => (Array.isArray(list) ? list : []))
    .filter(Boolean);
}

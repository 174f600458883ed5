import type { FormInstance } from '../forms/engine/form';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { upsert } from '../store/upsert';
import type { ActionEdit, Bulletin } from './bulletin';
import { bulletinsOf, isSameBulletin, mergeBulletins } from './bulletin-list';
import { hasArrived } from './messages';

export interface BulletinState {
  /** Null before the first load. */
  bulletins: Bulletin[] | null;
  /** Of the organisation's list; forms bring records of their own before that is known. */
  listStatus: 'awaited' | 'known' | 'missing';
  /** The corrective action whose form is open. */
  selectedBulletin: Bulletin | null;
  /** Messages that push announced since the last load. */
  numOfNewBulletin: number;
  /** Those that the server has not taken, as far as is known, for another try. */
  unsentMessages: Bulletin[];
  /** Changes of actions until the server has taken them, the newest of each. */
  unsavedActions: ActionEdit[];
}

type Bulletins = BulletinState['bulletins'];

export const bulletinReducer = combineReducers({
  bulletins: leafReducer<Bulletins>(null, {
    BULLETIN_BULLETINS_LOADED: (held, { bulletins, asked }) =>
      bulletins ? withLater(bulletins, held, asked.bulletins) : held,
    BULLETIN_BULLETIN_LOADED: withLoaded,
    BULLETIN_LOADED_FROM_PUSH_NOTIFICATION: withLoaded,
    BULLETIN_BULLETIN_SAVED: (bulletins, { bulletin }) => [bulletin, ...(bulletins ?? [])],
    BULLETIN_BULLETINS_SAVED: (bulletins, { bulletins: saved }) => mergeBulletins(bulletins ?? [], saved, 'first'),
    BULLETIN_STATUS_UPDATED: (bulletins, { bulletin }) =>
      withChanged(bulletins, bulletin, held => ({ ...held, status: bulletin.status })),
    BULLETIN_UPDATED: (bulletins, { bulletin }) => withChanged(bulletins, bulletin, () => ({ ...bulletin })),
    BULLETIN_BULLETIN_LOADED_FOR_AN_ANSWER: (bulletins, { bulletins: loaded, formInstanceId }) =>
      loaded?.length
        ? [...(bulletins ?? []).filter(held => !formInstanceId || held.formInstanceId !== formInstanceId), ...loaded]
        : bulletins,
    FORM_DYNAMIC_FORM_SAVED: withThoseOfSavedForm,
    FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT: withThoseOfSavedForm,
    FORM_INSTANCE_LIST_LOADED: (bulletins, { formInstances, fromLocalStore, isCompact }) =>
      // short records say nothing of what was raised on a form
      isCompact ? bulletins : withThoseOfForms(bulletins ?? [], formInstances ?? [], fromLocalStore),
    USER_LOGOUT: () => null,
  }),
  listStatus: leafReducer<BulletinState['listStatus']>('awaited', {
    BULLETIN_BULLETINS_LOAD: status => (status === 'missing' ? 'awaited' : status),
    BULLETIN_BULLETINS_LOADED: (status, { bulletins }) => (bulletins || status === 'known' ? 'known' : 'missing'),
    BULLETIN_BULLETINS_LOAD_ERROR: (status, { unsent }) => (unsent || status === 'known' ? status : 'missing'),
    USER_LOGOUT: () => 'awaited',
  }),
  selectedBulletin: leafReducer<BulletinState['selectedBulletin']>(null, {
    BULLETIN_SELECT_BULLETIN: (_, { bulletin }) => bulletin,
  }),
  numOfNewBulletin: leafReducer<BulletinState['numOfNewBulletin']>(0, {
    BULLETIN_SET_LATEST_MSG: count => count + 1,
    BULLETIN_BULLETINS_LOADED: (count, { asked, keepsMark }) =>
      keepsMark || count !== asked.numOfNewBulletin ? count : 0,
  }),
  unsentMessages: leafReducer<BulletinState['unsentMessages']>([], {
    BULLETIN_SAVE_BULLETINS: (unsent, { former }) => without(unsent, message => former.includes(message)),
    BULLETIN_GIVE_UP_BULLETINS: (unsent, { bulletins }) => without(unsent, message => bulletins.includes(message)),
    BULLETIN_BULLETINS_LOAD_ERROR: (unsent, { unsent: more }) => (more ? [...unsent, ...more] : unsent),
    // only the reply was lost
    BULLETIN_BULLETINS_LOADED: (unsent, { bulletins }) => without(unsent, message => hasArrived(message, bulletins)),
    USER_LOGOUT: () => [],
  }),
  unsavedActions: leafReducer<BulletinState['unsavedActions']>([], {
    BULLETIN_UPDATE: (unsaved, { edit }) => [...unsaved.filter(held => !isOfSameAction(held, edit)), edit],
    BULLETIN_UPDATED: (unsaved, { edit }) => without(unsaved, held => held === edit),
    BULLETIN_UPDATE_ERROR: (unsaved, { edit, isRefused }) =>
      // the user may have changed it again meanwhile
      unsaved.some(held => held !== edit && isOfSameAction(held, edit))
        ? unsaved
        : [...unsaved.filter(held => held !== edit), isRefused ? { ...edit, isRefused } : edit],
    USER_LOGOUT: () => [],
  }),
});

const without = <Item>(list: Item[], isGone: (item: Item) => boolean): Item[] =>
  list.some(isGone) ? list.filter(item => !isGone(item)) : list;

const isOfSameAction = (one: ActionEdit, other: ActionEdit) => one.opened.bulletinId === other.opened.bulletinId;

function withLoaded(bulletins: Bulletins, { bulletin }: { bulletin: Bulletin }): Bulletins {
  return bulletin.bulletinId ? upsert(bulletins, 'bulletinId', bulletin) : [...(bulletins ?? []), bulletin];
}

function withChanged(bulletins: Bulletins, changed: Bulletin, change: (held: Bulletin) => Bulletin): Bulletins {
  return bulletins?.map(held => (isSameBulletin(held, changed) ? change(held) : held)) ?? null;
}

function withThoseOfSavedForm(
  bulletins: Bulletins,
  { formInstance }: { formInstance: FormInstance | null },
): Bulletins {
  return formInstance ? mergeBulletins(bulletins ?? [], bulletinsOf(formInstance), 'last') : bulletins;
}

/** What has come or changed since the list was asked for is newer than the list. */
function withLater(loaded: Bulletin[], held: Bulletins, asked: Bulletins): Bulletin[] {
  const before = new Set(asked);
  const later = held === asked ? [] : (held ?? []).filter(bulletin => !before.has(bulletin));
  return mergeBulletins(loaded, later, 'first');
}

/** A loaded form instance brings all of its records: others held of it are gone. The device's copy is no such news. */
function withThoseOfForms(bulletins: Bulletin[], formInstances: FormInstance[], isCopy: boolean): Bulletin[] {
  const loaded = formInstances.flatMap(bulletinsOf);
  const idsOf = (list: Bulletin[]) => new Set(list.map(({ bulletinId }) => bulletinId).filter(Boolean));
  if (isCopy) {
    const heldIds = idsOf(bulletins);
    const missing = loaded.filter(({ bulletinId }) => !heldIds.has(bulletinId));
    return mergeBulletins(bulletins, missing, 'last');
  }
  const loadedIds = idsOf(loaded);
  const formIds = new Set(formInstances.map(({ formInstanceId }) => formInstanceId).filter(Boolean));
  const left = bulletins.filter(held => !formIds.has(held.formInstanceId) || loadedIds.has(held.bulletinId));
  return mergeBulletins(left.length < bulletins.length ? left : bulletins, loaded, 'last');
}

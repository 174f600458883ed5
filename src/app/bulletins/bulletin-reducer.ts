import type { FormInstance } from '../forms/engine/form';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { upsert } from '../store/upsert';
import type { Bulletin } from './bulletin';
import { bulletinsOf, isSameBulletin, mergeBulletins } from './bulletin-list';

export interface BulletinState {
  /** Null before the first load. */
  bulletins: Bulletin[] | null;
  /** The corrective action whose form is open. */
  selectedBulletin: Bulletin | null;
  /** Messages that push announced since the last load. */
  numOfNewBulletin: number;
  /** Those that the server has not taken, for another try. */
  unsentMessages: Bulletin[] | null;
  /** An action with changes that the server has not taken, for another try. */
  unsavedAction: Bulletin | null;
}

type Bulletins = BulletinState['bulletins'];

export const bulletinReducer = combineReducers({
  bulletins: leafReducer<Bulletins>(null, {
    BULLETIN_BULLETINS_LOADED: (_, { bulletins }) => bulletins,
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
    FORM_INSTANCE_LIST_LOADED: (bulletins, { formInstances }) => withThoseOfForms(bulletins ?? [], formInstances ?? []),
    USER_LOGOUT: () => null,
  }),
  selectedBulletin: leafReducer<BulletinState['selectedBulletin']>(null, {
    BULLETIN_SELECT_BULLETIN: (_, { bulletin }) => bulletin,
  }),
  numOfNewBulletin: leafReducer<BulletinState['numOfNewBulletin']>(0, {
    BULLETIN_SET_LATEST_MSG: count => count + 1,
    BULLETIN_BULLETINS_LOADED: () => 0,
  }),
  unsentMessages: leafReducer<BulletinState['unsentMessages']>(null, {
    BULLETIN_SAVE_BULLETINS: () => null,
    BULLETIN_BULLETINS_LOAD_ERROR: (former, { unsent }) => unsent ?? former,
    // only the reply was lost
    BULLETIN_BULLETINS_LOADED: (unsent, { bulletins }) => (hasArrived(unsent, bulletins) ? null : unsent),
    USER_LOGOUT: () => null,
  }),
  unsavedAction: leafReducer<BulletinState['unsavedAction']>(null, {
    BULLETIN_UPDATE: () => null,
    BULLETIN_UPDATE_ERROR: (_, { unsaved }) => unsaved,
    USER_LOGOUT: () => null,
  }),
});

function hasArrived(unsent: Bulletin[] | null, bulletins: Bulletins): boolean {
  const [sent] = unsent ?? [];
  return !!bulletins?.some(
    bulletin =>
      bulletin.createdByUserId === sent?.createdByUserId &&
      bulletin.publishTime === sent?.publishTime &&
      bulletin.message === sent?.message,
  );
}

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

/** A loaded form instance brings all of its records: those held of it before are gone. */
function withThoseOfForms(bulletins: Bulletin[], formInstances: FormInstance[]): Bulletin[] {
  const loadedIds = new Set(formInstances.map(({ formInstanceId }) => formInstanceId).filter(Boolean));
  const others = bulletins.filter(({ formInstanceId }) => !loadedIds.has(formInstanceId));
  const loaded = formInstances.flatMap(bulletinsOf);
  return others.length === bulletins.length && !loaded.length ? bulletins : mergeBulletins(others, loaded, 'last');
}

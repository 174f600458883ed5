import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { RecordSave } from '../store/record-save';
import { upsert } from '../store/upsert';
import type { CheckInUserData, CheckInVisitorData, Site } from './site';

export interface SiteState {
  /** Active sites, the nearest first while the position is known. */
  siteList: Site[] | null;
  /** Neither the server nor the device could tell which sites there are. */
  isSiteListMissing: boolean;
  selectedSite: Site | null;
  /** Until the first site is open, or there is none to open. */
  isFindingSite: boolean;
  checkinUserData: CheckInUserData | null;
  checkinVisitorData: CheckInVisitorData | null;
  /** What became of the site that was sent to the server last. */
  siteSave: RecordSave;
}

export const siteReducer = combineReducers({
  siteList: leafReducer<SiteState['siteList']>(null, {
    SITE_LIST_LOADED: (_, { siteList }) => siteList,
    SITE_SAVED_OR_LOADED: (siteList, { site }) => upsert(siteList, 'siteId', site),
    USER_LOGOUT: () => null,
  }),
  isSiteListMissing: leafReducer<boolean>(false, {
    SITE_LIST_LOAD: () => false,
    SITE_LOAD_ERROR: (_, { saving }) => !saving,
    USER_LOGOUT: () => false,
  }),
  selectedSite: leafReducer<SiteState['selectedSite']>(null, {
    SITE_SELECTED: (_, { selectedSite }) => selectedSite,
    SITE_SAVED_OR_LOADED: (selectedSite, { site }) => (selectedSite?.siteId === site.siteId ? site : selectedSite),
    USER_LOGOUT: () => null,
  }),
  isFindingSite: leafReducer<SiteState['isFindingSite']>(false, {
    SITE_LIST_LOAD: () => true,
    SITE_SELECTED: () => false,
    SITE_LOAD_ERROR: (isFinding, { saving }) => isFinding && saving,
    USER_LOGOUT: () => false,
  }),
  checkinUserData: leafReducer<SiteState['checkinUserData']>(null, {
    // who was there the last time is no answer to who is there now
    SITE_CHECKIN_USER_LIST_LOAD: () => null,
    SITE_CHECKIN_USER_LIST_LOADED: (_, { checkInUserData }) => checkInUserData,
    USER_LOGOUT: () => null,
  }),
  checkinVisitorData: leafReducer<SiteState['checkinVisitorData']>(null, {
    SITE_CHECKIN_VISITOR_LIST_LOAD: () => null,
    SITE_CHECKIN_VISITOR_LIST_LOADED: (_, { checkInVisitorData }) => checkInVisitorData,
    USER_LOGOUT: () => null,
  }),
  siteSave: leafReducer<SiteState['siteSave']>(null, {
    SITE_SAVE_SITE: () => 'saving',
    SITE_SAVED_OR_LOADED: () => 'saved',
    SITE_LOAD_ERROR: (save, { saving }) => (saving ? 'failed' : save),
    USER_LOGOUT: () => null,
  }),
});

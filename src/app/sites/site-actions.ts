import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { CheckInUserData, CheckInVisitorData, NewSite, Site } from './site';

@Injectable({ providedIn: 'root' })
export class SiteActions {
  private readonly store = inject(AppStore);

  loadSiteList(orgId: number) {
    return this.store.dispatch({ type: 'SITE_LIST_LOAD', orgId } as const);
  }

  /** For a list that is there already: the screens don't wait, and the user stays where they are. */
  renewSiteList(orgId: number) {
    return this.store.dispatch({ type: 'SITE_LIST_RENEW', orgId } as const);
  }

  siteListLoaded(siteList: Site[]) {
    return { type: 'SITE_LIST_LOADED', siteList } as const;
  }

  siteLoadError(message: string, saving = false) {
    return { type: 'SITE_LOAD_ERROR', message, saving } as const;
  }

  updateSiteDistances(siteList: Site[] | null) {
    return this.store.dispatch({ type: 'SITE_UPDATE_DISTANCES', siteList } as const);
  }

  selectSite(selectedSite: Site | null) {
    return this.store.dispatch(this.selectSiteFromEpic(selectedSite));
  }

  selectSiteFromEpic(selectedSite: Site | null) {
    return { type: 'SITE_SELECT', selectedSite } as const;
  }

  siteSelected(selectedSite: Site | null) {
    return { type: 'SITE_SELECTED', selectedSite } as const;
  }

  /** With the site as it was before the changes. */
  saveSite(site: Site | NewSite, opened: Site | NewSite) {
    return this.store.dispatch({ type: 'SITE_SAVE_SITE', site, opened } as const);
  }

  siteSavedOrLoaded(site: Site, saved = false) {
    return { type: 'SITE_SAVED_OR_LOADED', site, saved } as const;
  }

  loadCheckinUsers(siteId: number) {
    return this.store.dispatch({ type: 'SITE_CHECKIN_USER_LIST_LOAD', siteId } as const);
  }

  checkinUsersLoaded(checkInUserData: CheckInUserData) {
    return { type: 'SITE_CHECKIN_USER_LIST_LOADED', checkInUserData } as const;
  }

  loadCheckinVisitors(siteCode: string) {
    return this.store.dispatch({ type: 'SITE_CHECKIN_VISITOR_LIST_LOAD', siteCode } as const);
  }

  checkinVisitorsLoaded(checkInVisitorData: CheckInVisitorData) {
    return { type: 'SITE_CHECKIN_VISITOR_LIST_LOADED', checkInVisitorData } as const;
  }
}

import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, filter, ignoreElements, map, merge, mergeMap, of, skip, switchMap, tap } from 'rxjs';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { Confirmation } from '../services/confirmation';
import { OfflineServiceProvider } from '../services/offline-service';
import { PositionService } from '../services/position-service';
import { reasonOf, tellUnsaved } from '../services/saving';
import { LocalSettingsService } from '../settings/local-settings-service';
import type { Action } from '../store/action';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { HazardActions } from '../work/hazard-actions';
import { siteNameOf } from '../ui/site-name.pipe';
import { OrganisationService } from '../signin/organisation-service';
import type { Site } from './site';
import { SiteActions } from './site-actions';
import { askAgainAfter } from '../services/ask-again-after';
import { upsert } from '../store/upsert';
import { whileSignedIn } from '../store/while-signed-in';

type DevicePosition = Awaited<ReturnType<PositionService['getPosition']>>;

/** The home page opens right after the sites have come: what the selected one asked for then is new enough. */
const JUST_OPENED_MS = 10_000;

@Injectable({ providedIn: 'root' })
export class SiteEpics {
  private readonly appActions = inject(AppActions);
  private readonly confirmation = inject(Confirmation);
  private readonly formActions = inject(FormActions);
  private readonly hazardActions = inject(HazardActions);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly organisationService = inject(OrganisationService);
  private readonly positionService = inject(PositionService);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);

  private isOfferingCheckOut = false;
  private whenOpened = 0;

  readonly loadSiteList: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_LIST_LOAD', 'SITE_LIST_RENEW'),
      mergeMap(({ orgId, type }) =>
        askAgainAfter(action$.pipe(actionsOfType('SITE_SAVED_OR_LOADED')), () =>
          this.organisationService.retrieveSites(orgId),
        ).pipe(
          switchMap(siteList => this.listSites(type === 'SITE_LIST_RENEW' ? this.withSelected(siteList) : siteList)),
          catchError((error: Error) => of(this.siteActions.siteLoadError(error.message))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly updateSiteDistances: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_UPDATE_DISTANCES'),
      mergeMap(async ({ siteList }) => {
        if (!siteList?.length) return this.siteActions.siteLoadError('No site available');
        const located = await this.calculateDistances(siteList, await this.positionService.getPosition());
        // a list that has come meanwhile is newer and has distances of its own
        if (this.store.getState().siteState.siteList !== siteList) return this.appActions.noOp();
        return this.siteActions.siteListLoaded(located);
      }),
    );

  readonly initializeSelectedSite: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_LIST_LOADED'),
      mergeMap(async ({ siteList }) => {
        const storedId = await this.offlineService.getSelectedSite();
        const invitation = await this.offlineService.getInvitation();
        const { siteState, userState } = this.store.getState();
        const { selectedSite, siteList: listed } = siteState;
        if (!listed) return this.appActions.noOp();
        // nobody has entered the PIN of a site that a link names or that the app picks by itself
        const openSites = siteList.filter(({ pin }) => !pin);
        // a colleague may have followed the link on this device, and have yet to sign in
        const isOwn = invitation?.email.toLowerCase() === userState.user?.email.toLowerCase();
        const invited = isOwn ? openSites.find(({ siteId }) => siteId === invitation?.siteId) : undefined;
        // the device's copy may not know the site yet
        if (invited) void this.offlineService.removeInvitation();
        // the user may have chosen one while the device was read
        const lastId = selectedSite?.siteId ?? storedId;
        const lastOne = siteList.find(({ siteId }) => siteId === lastId);
        const site = invited ?? lastOne ?? openSites.find(({ name }) => name.trim()) ?? openSites[0];
        if (!site || site.siteId !== selectedSite?.siteId) return this.siteActions.selectSiteFromEpic(site ?? null);
        // the user stays
        if (site.pinnedInitialFormIds !== selectedSite.pinnedInitialFormIds) this.loadPinnedForms(site);
        return this.siteActions.siteSelected(site);
      }),
    );

  readonly setSelectSite: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_SELECT'),
      map(({ selectedSite }) => {
        if (selectedSite) this.openSite(selectedSite);
        else this.formActions.emptyPinnedFormList();
        return this.siteActions.siteSelected(selectedSite);
      }),
    );

  /**
   * After a time without a network; what waits on the device goes up first, or the lists would lack it. Also when somebody
   * asks for the sites anew: what the screens show of the selected one is renewed, and not taken away first.
   */
  readonly renewSite: Epic = action$ =>
    merge(
      this.store
        .select(state => state.networkStatus)
        .pipe(
          skip(1),
          filter(isOnline => isOnline && !this.store.getState().offlineState.length),
        ),
      action$.pipe(
        actionsOfType('OFFLINE_UPLOADED'),
        // at a start it says so too when nothing has waited
        filter(({ numOfList }) => numOfList > 0 || this.store.getState().offlineState.length > 0),
      ),
      action$.pipe(
        actionsOfType('SITE_LIST_LOAD', 'SITE_UPDATE_DISTANCES'),
        filter(() => Date.now() - this.whenOpened > JUST_OPENED_MS),
      ),
    ).pipe(
      tap(() => {
        const { selectedSite } = this.store.getState().siteState;
        if (selectedSite) this.openSite(selectedSite);
      }),
      ignoreElements(),
    );

  readonly saveSite: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_SAVE_SITE'),
      mergeMap(({ site, opened }) =>
        this.organisationService.saveSite(site, opened).pipe(
          map(saved =>
            saved ? this.siteActions.siteSavedOrLoaded(saved, true) : this.refuseSave('Could not save Site'),
          ),
          catchError((error: unknown) => of(this.refuseSave(reasonOfRefusal(site, error)))),
          // the save itself goes on after a sign-out
          filter(() => this.store.getState().organisationState?.organisationId === site.organisationId),
        ),
      ),
    );

  /** After a restart, the list is read from the device first. */
  readonly storeSavedSite: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_SAVED_OR_LOADED'),
      concatMap(async ({ site }) => {
        const stored = await this.offlineService.getSites();
        if (stored) await this.offlineService.saveSites(upsert(stored, 'siteId', site));
      }),
      ignoreElements(),
    );

  // of the two lists below only the one asked for last is looked at

  readonly loadCheckinUserList: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_CHECKIN_USER_LIST_LOAD'),
      switchMap(({ siteId }) =>
        this.organisationService.retrieveCheckinUserList(siteId).pipe(
          map(data => this.siteActions.checkinUsersLoaded(data)),
          catchError((error: Error) => of(this.siteActions.siteLoadError(error.message || 'No site available'))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly loadCheckinVisitorList: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_CHECKIN_VISITOR_LIST_LOAD'),
      switchMap(({ siteCode }) =>
        this.organisationService.retrieveCheckinVisitorList(siteCode).pipe(
          map(data => this.siteActions.checkinVisitorsLoaded(data)),
          catchError((error: Error) => of(this.siteActions.siteLoadError(error.message || 'No site available'))),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** The sites with their distance from the device, nearest first; as they were when its position is unknown. */
  async calculateDistances(sites: Site[], position: DevicePosition): Promise<Site[]> {
    if (!position?.coords) return sites;
    const { latitude, longitude } = position.coords;
    const useMiles = (await this.localSettingsService.getUseMilesInsteadOfKilometresSettings()) ?? false;
    return sites
      .map(site => {
        if (!site.latitude || !site.longitude) return site;
        const distanceMetres = this.positionService.getDistance(site.latitude, site.longitude, latitude, longitude);
        return { ...site, distanceMetres, distance: PositionService.convertDistanceToString(distanceMetres, useMiles) };
      })
      .sort(SiteEpics.compareSite);
  }

  /** Sites without a distance come last, in the order they had. */
  static compareSite(a: Site, b: Site): number {
    return (a.distanceMetres ?? Infinity) - (b.distanceMetres ?? Infinity) || 0;
  }

  private refuseSave(message: string) {
    this.appActions.showToastMessage(message);
    return this.siteActions.siteLoadError(message, true);
  }

  /** At a start, the site that was open last does not wait until the device knows where it is. */
  private async *listSites(siteList: Site[] | null): AsyncIterable<Action> {
    if (!siteList) return yield this.siteActions.siteLoadError('No site available');
    const storedId = await this.offlineService.getSelectedSite();
    const isFirst = !this.store.getState().siteState.siteList;
    if (isFirst && siteList.some(({ siteId }) => siteId === storedId)) yield this.siteActions.siteListLoaded(siteList);
    const position = await this.positionService.getPosition();
    yield this.siteActions.siteListLoaded(await this.calculateDistances(siteList, position));
  }

  /** Also where it has been closed. */
  private withSelected(siteList: Site[] | null): Site[] | null {
    const { selectedSite } = this.store.getState().siteState;
    if (!siteList || !selectedSite || siteList.some(({ siteId }) => siteId === selectedSite.siteId)) return siteList;
    return [...siteList, selectedSite];
  }

  /** Asks for everything that the screens show of a site. */
  private openSite(site: Site): void {
    this.whenOpened = Date.now();
    const { formState, siteState, userState } = this.store.getState();
    const { availableForms, checkInCheckOutForm, lastCheckInFormInstance: checkIn } = formState;
    void this.offlineService.saveSelectedSiteId(site.siteId);
    const isMoving = siteState.selectedSite?.siteId !== site.siteId;
    if (isMoving && checkIn && !checkIn.isComplete && checkIn.siteId !== site.siteId) {
      void this.presentNoCheckOutAlert(site, checkIn);
    }
    this.loadPinnedForms(site);
    if (availableForms) this.formActions.loadFormInstanceForPeriod('All', availableForms, site);
    if (checkInCheckOutForm) {
      const staffId = userState.user?.staffId ?? null;
      this.formActions.loadCheckInFormInstance(checkInCheckOutForm.formId, staffId, site.siteId);
    }
    this.formActions.configureSiteInduction(site.siteId);
    this.hazardActions.hazardBoardLoad(site.siteId);
  }

  private loadPinnedForms({ siteId, pinnedInitialFormIds }: Site): void {
    if (pinnedInitialFormIds) this.formActions.loadPinnedFormList(siteId, pinnedInitialFormIds);
    else this.formActions.emptyPinnedFormList();
  }

  /** Once at a time. */
  private async presentNoCheckOutAlert(newSite: Site, checkIn: FormInstance): Promise<void> {
    if (this.isOfferingCheckOut) return;
    this.isOfferingCheckOut = true;
    const question = `You are currently checked into ${checkIn.siteName || 'another site'}. Do you want to check out before moving to ${siteNameOf(newSite)}?`;
    const isLeaving = await this.confirmation.ask('Currently Checked in', question, 'Yes', 'No');
    this.isOfferingCheckOut = false;
    if (isLeaving) this.formActions.checkInOrOut(false, checkIn);
  }
}

/** In the server's words, if it has any. */
function reasonOfRefusal({ name }: { name: string }, error: unknown): string {
  const reason = reasonOf(error);
  return reason ? `Error - ${name} - ${reason}` : tellUnsaved(error, 'Failed to save Site');
}

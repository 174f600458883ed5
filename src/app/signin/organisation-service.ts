import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { catchError, from, map, type Observable, of, switchMap, tap, timeout, TimeoutError } from 'rxjs';
import type { Form } from '../forms/engine/form';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { OrganisationDetails } from './organisation';
import type { CheckedInUser, CheckInUserData, CheckInVisitorData, NewSite, Site, Visitor } from '../sites/site';
import type { User } from './user';

const SECONDS = 1000;
/** Nobody waits longer to see who is on a site. */
const PEOPLE_LIMIT = 10 * SECONDS;
const SAVE_LIMIT = 30 * SECONDS;

/** The organisation and its sites as the server has them, or the device's copy while the server has no news. */
@Injectable({ providedIn: 'root' })
export class OrganisationService {
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** How long the available forms may take; follows the connection. */
  private FORM_RETRIEVAL_TIME_OUT = 30 * SECONDS;
  /** False while no earlier run of the app has learnt the time-out. */
  private hasTimeoutSet = true;

  constructor() {
    void this.restoreTimeout();
  }

  /** Null when the device has no copy either, and when the reply fell into a maintenance window. */
  retrieveOrganisationDetail(organisationId: number): Observable<OrganisationDetails | null> {
    return from(this.offlineService.getStaticOrganisationDetails()).pipe(
      map(details => (details?.organisation.organisationId === organisationId ? details : null)),
      switchMap(stored => {
        if (!this.isOnline()) return of(stored);
        const reply$ = this.get<OrganisationDetails>(`/api/organisations?id=${organisationId}&loadStaticData=true`);
        return (stored ? reply$.pipe(timeout(10 * SECONDS)) : reply$).pipe(
          // some servers write an empty record as an empty list
          map(details => (details?.organisation ? details : null)),
          switchMap(async details => {
            if (details) {
              void this.offlineService.saveStaticOrganisationDetails(details);
              // whoever sees the first page can start the app again without a network
              await this.keyValueStore.flush();
            }
            return details;
          }),
          catchError((error: unknown) => {
            this.expectNoServer('retrieveOrganisationDetail', error);
            return of(stored);
          }),
        );
      }),
    );
  }

  /** The forms as the server gives them; with a site, only those in use there. */
  retrieveAvailableForms(organisationId: number, siteId = -1, includeTemplates = false): Observable<Form[] | null> {
    if (this.isOnCellular()) this.FORM_RETRIEVAL_TIME_OUT = 45 * SECONDS;
    const start = Date.now();
    const site = siteId > 0 ? `&siteId=${siteId}` : '';
    const templates = includeTemplates ? '&includeTemplates=true' : '';
    return this.askForList<Form>(
      'retrieveAvailableForms',
      `/api/forms/organisation/${organisationId}?showDetail=true&fromMobile=true&version=2${site}${templates}`,
      this.FORM_RETRIEVAL_TIME_OUT,
    ).pipe(
      tap(forms => forms && this.learnTimeout(Date.now() - start)),
      switchMap(forms => (forms ? of(forms) : this.offlineService.getAvailableForms())),
    );
  }

  /** The active sites. */
  retrieveSites(organisationId: number): Observable<Site[] | null> {
    const limit = (this.isOnCellular() ? 30 : 10) * SECONDS;
    return this.askForList<Site>('retrieveSites', `/api/sites?organisationId=${organisationId}`, limit).pipe(
      switchMap(async sites => sites?.filter(({ isActive }) => isActive) ?? this.offlineService.getSites()),
    );
  }

  saveSite(site: Site | NewSite): Observable<Site | null> {
    return this.networkService
      .post<Site>(`${this.networkService.serverUrl}/api/sites?fromMobile=1`, site)
      .pipe(timeout(SAVE_LIMIT));
  }

  /** Who is checked in at the site. */
  retrieveCheckinUserList(siteId: number): Observable<CheckInUserData> {
    return this.askForList<CheckedInUser>(
      'retrieveCheckinUserList',
      `/api/sites/checkedInUsers?siteId=${siteId}`,
      PEOPLE_LIMIT,
    ).pipe(
      switchMap(async checkInUsers => {
        if (!checkInUsers) {
          const stored = await this.offlineService.getCheckInUserData();
          return stored?.siteId === siteId
            ? { ...stored, isEarlier: true }
            : { siteId, checkInUsers: [], lastRefreshed: null };
        }
        const data = { siteId, checkInUsers, lastRefreshed: Date.now() };
        void this.offlineService.saveCheckInUserData(data);
        return data;
      }),
    );
  }

  /** Today's visitors who are still on the site. */
  retrieveCheckinVisitorList(siteCode: string): Observable<CheckInVisitorData> {
    const today = `start=${dayjs().startOf('day').valueOf()}&end=${dayjs().endOf('day').valueOf()}`;
    return this.askForList<Visitor>(
      'retrieveCheckinVisitorList',
      `/api/publicVisitors?siteCode=${encodeURIComponent(siteCode)}&${today}`,
      PEOPLE_LIMIT,
    ).pipe(
      switchMap(async visitors => {
        if (!visitors) {
          const stored = await this.offlineService.getCheckInVisitorData();
          return stored?.siteCode === siteCode
            ? { ...stored, isEarlier: true }
            : { siteCode, checkInVisitors: [], lastRefreshed: null };
        }
        const checkInVisitors = visitors.filter(({ whenDeparted }) => whenDeparted === -1);
        const data = { siteCode, checkInVisitors, lastRefreshed: Date.now() };
        void this.offlineService.saveCheckInVisitorData(data);
        return data;
      }),
    );
  }

  /** Null when the device is offline: nothing was saved. */
  saveUser(user: User): Observable<User | null> {
    if (!this.isOnline()) {
      Logger.log(LogLevel.ERROR, 'organisation-service', 'saveUser', 'OrganisationService.saveUser ERROR no Internet');
      return of(null);
    }
    return this.networkService.post<User>(`${this.networkService.serverUrl}/api/users`, user);
  }

  /**
   * Null when there is no news: without a network, and when the server refuses, is too slow, under maintenance or answers
   * something else.
   */
  private askForList<Item>(method: string, path: string, limit: number): Observable<Item[] | null> {
    if (!this.isOnline()) return of(null);
    return this.get<Item[]>(path).pipe(
      timeout(limit),
      map(reply => (Array.isArray(reply) ? reply : null)),
      catchError((error: unknown) => {
        this.expectNoServer(method, error);
        return of(null);
      }),
    );
  }

  private get<Reply>(path: string): Observable<Reply | null> {
    return this.networkService.get<Reply>(this.networkService.serverUrl + path);
  }

  /** Throws a failure on that does not come from the network or the server. */
  private expectNoServer(method: string, error: unknown): void {
    const timedOut = error instanceof TimeoutError;
    if (!timedOut && !(error instanceof HttpErrorResponse)) throw error;
    const reason = timedOut ? 'timed out' : 'connected but internet is not working';
    Logger.log(LogLevel.WARN, 'organisation-service', method, `organisationService.${method} ${reason}`, error);
  }

  private isOnline(): boolean {
    return this.store.getState().networkStatus;
  }

  private isOnCellular(): boolean {
    return this.store.getState().networkConnectionType === 'cellular';
  }

  private async restoreTimeout(): Promise<void> {
    const stored = await this.offlineService.getTimeoutPeriod();
    if (stored) this.FORM_RETRIEVAL_TIME_OUT = stored;
    else this.hasTimeoutSet = false;
  }

  private learnTimeout(duration: number): void {
    if (this.hasTimeoutSet) return;
    this.FORM_RETRIEVAL_TIME_OUT = (duration < 15 * SECONDS ? 20 : duration < 30 * SECONDS ? 35 : 45) * SECONDS;
    void this.offlineService.saveTimeoutPeriod(this.FORM_RETRIEVAL_TIME_OUT);
  }
}

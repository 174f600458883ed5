import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import {
  concat,
  distinctUntilChanged,
  filter,
  from,
  map,
  type Observable,
  of,
  startWith,
  switchMap,
  timeout,
} from 'rxjs';
import type { Form } from '../forms/engine/form';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { isSame } from '../services/same-list';
import { type Known, ServerOrDevice } from '../services/server-or-device';
import { listOf, oneOrNone } from '../services/shape';
import { WholeRecords } from '../services/whole-records';
import { AppStore } from '../store/app-store';
import { joinAccess } from '../people/supplier-access';
import type { OrganisationDetails } from './organisation';
import type { CheckInUserData, CheckInVisitorData, NewSite, Site } from '../sites/site';
import type { User } from './user';

const SECONDS = 1000;
/** Whoever looks at the people on a site has the list renewed every half minute. */
const PEOPLE_LIMIT = 25 * SECONDS;
const SAVE_LIMIT = 30 * SECONDS;
/** When the device has no copy to go on with; all that belongs to an organisation takes its time on a slow line. */
const FIRST_REPLY_LIMIT = 45 * SECONDS;

const sitesPath = (organisationId: number) => `/api/sites?organisationId=${organisationId}`;

/** The organisation and its sites as the server has them, or the device's copy while the server has no news. */
@Injectable({ providedIn: 'root' })
export class OrganisationService {
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly savedSites = new WholeRecords<Site | NewSite>(this.store, 'siteId', ({ name }) => name, {
    allowedSupplierIds: versions => joinAccess(versions, this.store.getState().supplierState.supplierList ?? []),
  });

  /** How long the available forms may take; follows the connection. */
  private FORM_RETRIEVAL_TIME_OUT = 30 * SECONDS;
  /** False while no earlier run of the app has learnt the time-out. */
  private hasTimeoutSet = true;

  constructor() {
    void this.restoreTimeout();
  }

  /** The device's copy first, and news of it later; null when the server knows none, and the device neither. */
  retrieveOrganisationDetail(organisationId: number): Observable<OrganisationDetails | null> {
    const path = `/api/organisations?id=${organisationId}&loadStaticData=true`;
    const shape = oneOrNone(records.organisationDetails);
    return from(this.offlineService.getStaticOrganisationDetails()).pipe(
      switchMap(stored => {
        if (stored?.organisation.organisationId !== organisationId) {
          return this.serverOrDevice
            .ask(path, shape, { limit: FIRST_REPLY_LIMIT })
            .pipe(switchMap(async reply => (reply?.length ? this.keepDetails(reply[0]) : null)));
        }
        const news$ = this.serverOrDevice.news(path, shape).pipe(
          filter(([details]) => !!details && !isSame(details, stored)),
          switchMap(([details]) => this.keepDetails(details!)),
        );
        return concat(of(stored), news$);
      }),
    );
  }

  /** The forms as the server gives them, the device's copy first; with a site, only those in use there. */
  retrieveAvailableForms(
    organisationId: number,
    siteId = -1,
    includeTemplates = false,
  ): Observable<Known<Form[] | null>> {
    if (this.isOnCellular()) this.FORM_RETRIEVAL_TIME_OUT = 45 * SECONDS;
    const start = Date.now();
    const site = siteId > 0 ? `&siteId=${siteId}` : '';
    const templates = includeTemplates ? '&includeTemplates=true' : '';
    const path = `/api/forms/organisation/${organisationId}?showDetail=true&fromMobile=true&version=2${site}${templates}`;
    return this.serverOrDevice.follow('forms', path, {
      isShown: !!this.store.getState().formState.availableForms,
      limit: this.FORM_RETRIEVAL_TIME_OUT,
      copyAfter: 'any',
      prepare: forms => {
        this.learnTimeout(Date.now() - start);
        return forms;
      },
    });
  }

  /** The active sites: those that the device knows first, then those of the server. */
  retrieveSites(organisationId: number): Observable<Site[] | null> {
    const prepare = async (sites: Site[]) => {
      const active = sites.filter(({ isActive }) => isActive);
      // a new organisation has none; one that has had some keeps them
      return active.length ? active : ((await this.offlineService.getSites()) ?? active);
    };
    const isShown = !!this.store.getState().siteState.siteList;
    return this.serverOrDevice
      .follow('sites', sitesPath(organisationId), { isShown, prepare, limit: FIRST_REPLY_LIMIT })
      .pipe(
        map(({ value }) => value),
        distinctUntilChanged(),
      );
  }

  /** Null when nothing was saved. */
  saveSite(edited: Site | NewSite, opened: Site | NewSite): Observable<Site | null> {
    const path = sitesPath(this.store.getState().organisationState!.organisationId);
    return this.savedSites.save(edited, opened, {
      look: () => this.serverOrDevice.ask(path, listOf(records.site), { limit: SAVE_LIMIT }),
      post: site =>
        this.networkService
          .post<Site>(`${this.networkService.serverUrl}/api/sites?fromMobile=1`, site)
          .pipe(timeout(SAVE_LIMIT)),
    }) as Observable<Site | null>;
  }

  /** Who is checked in at the site. */
  retrieveCheckinUserList(siteId: number): Observable<CheckInUserData> {
    const path = `/api/sites/checkedInUsers?siteId=${siteId}`;
    const now$ = this.serverOrDevice.ask(path, listOf(records.checkedInUser), { limit: PEOPLE_LIMIT }).pipe(
      map((checkInUsers): CheckInUserData | null => {
        const data = checkInUsers && { siteId, checkInUsers, lastRefreshed: Date.now() };
        if (data) void this.offlineService.saveCheckInUserData(data);
        return data;
      }),
    );
    return from(this.offlineService.getCheckInUserData()).pipe(
      switchMap(stored => untilTold(stored?.siteId === siteId ? stored : null, now$)),
      map(data => data ?? { siteId, checkInUsers: [], lastRefreshed: null }),
    );
  }

  /** Visitors who are still on the site, also those of a shift that began before midnight. */
  retrieveCheckinVisitorList(siteCode: string): Observable<CheckInVisitorData> {
    const [start, end] = [dayjs().subtract(1, 'day').startOf('day'), dayjs().endOf('day')];
    const path = `/api/publicVisitors?siteCode=${encodeURIComponent(siteCode)}&start=${+start}&end=${+end}`;
    const now$ = this.serverOrDevice.ask(path, listOf(records.visitor), { limit: PEOPLE_LIMIT }).pipe(
      map((visitors): CheckInVisitorData | null => {
        if (!visitors) return null;
        const checkInVisitors = visitors.filter(({ whenDeparted }) => whenDeparted === -1);
        const data = { siteCode, checkInVisitors, lastRefreshed: Date.now() };
        void this.offlineService.saveCheckInVisitorData(data);
        return data;
      }),
    );
    return from(this.offlineService.getCheckInVisitorData()).pipe(
      switchMap(stored => untilTold(stored?.siteCode === siteCode ? stored : null, now$)),
      map(data => data ?? { siteCode, checkInVisitors: [], lastRefreshed: null }),
    );
  }

  /** Null when the device is offline: nothing was saved. */
  saveUser(user: User): Observable<User | null> {
    if (!this.isOnline()) {
      Logger.log(LogLevel.ERROR, 'organisation-service', 'saveUser', 'OrganisationService.saveUser ERROR no Internet');
      return of(null);
    }
    // what the device has made of the score stays there
    const sent = { ...user, engagementObject: undefined, engagementHistory: undefined };
    return this.networkService.post<User>(`${this.networkService.serverUrl}/api/users`, sent);
  }

  /** Whoever sees the first page can start the app again without a network. */
  private async keepDetails(details: OrganisationDetails): Promise<OrganisationDetails> {
    void this.offlineService.saveStaticOrganisationDetails(details);
    await this.keyValueStore.flush();
    return details;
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

/** Whoever has to find people at once goes by an earlier list until the server tells who is there now. */
const untilTold = <Data extends CheckInUserData | CheckInVisitorData>(
  earlier: Data | null,
  now$: Observable<Data | null>,
): Observable<Data | null> =>
  earlier
    ? now$.pipe(
        map((now): Data => now ?? { ...earlier, news: 'missing' }),
        // one of the last minute is as good as new
        startWith<Data>(Date.now() - earlier.lastRefreshed! < 60 * SECONDS ? earlier : { ...earlier, news: 'awaited' }),
      )
    : now$;

import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { catchError, defer, finalize, from, type Observable, of, switchMap, timeout, TimeoutError } from 'rxjs';
import type { Equipment } from '../equipment/equipment';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { PositionService } from '../services/position-service';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { DeepLinkActions } from './deep-link-actions';
import { type DeepLinkRecord, type DeepLinkResult, InstallAttribution } from './install-attribution';

/** The kinds of thing that a code may stand for. */
export const DeepLinkEntityType = { ALL: -1, EQUIPMENT: 4 } as const;
export type DeepLinkEntityType = (typeof DeepLinkEntityType)[keyof typeof DeepLinkEntityType];

/** Marks the link on a thing; every other link invites somebody to sign in. */
const DEEP_LINK_TO_ENTITY = '1';
const LOOKUP_LIMIT_MS = 20_000;
/** The greeting shows it, so it must not be any text that somebody put into a link. */
const EMAIL = /^(?=.{1,254}$)[\w.!#$%&'*+/=?^`{|}~-]+@([\w-]+\.)+[\w-]+$/;

/** What is linked to a code. */
export interface DeepLinkEntityDetail {
  equipment?: Equipment;
}

/** Links from outside: the codes on equipment, and the invitations of new users. */
@Injectable({ providedIn: 'root' })
export class DeepLinkService {
  private readonly appActions = inject(AppActions);
  private readonly deepLinkActions = inject(DeepLinkActions);
  private readonly environment = inject(APP_ENVIRONMENT);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly popUpService = inject(PopUpService);
  private readonly positionService = inject(PositionService);
  private readonly store = inject(AppStore);

  /** The link that opened the app, until somebody has resolved it. */
  private deepLinkFromFallback = '';
  private isAttributionRunning = false;
  private isWaitingForCodes = false;

  /** Called by start-up. A browser opens links by itself. */
  init(): void {
    if (!Capacitor.isNativePlatform()) return;
    this.isAttributionRunning = Capacitor.isPluginAvailable('InstallAttribution');
    void App.addListener('appUrlOpen', ({ url }) => {
      this.deepLinkFromFallback = url;
      if (!this.isAttributionRunning) this.followLink({});
    });
    if (!this.isAttributionRunning) return;
    void InstallAttribution.addListener('deepLink', result => this.followLink(result));
    InstallAttribution.start({
      devKey: this.environment.attributionDevKey,
      appId: this.environment.attributionAppId,
      debug: false,
      deepLinkCallbacks: true,
      openAttributionCallbacks: false,
      conversionCallbacks: false,
    }).catch(() => {
      this.isAttributionRunning = false;
      this.followLink({});
    });
  }

  /** The code in a link on a thing; fails for every other text. */
  parseFullDeepLink(text: string): string {
    if (!text) throw new Error('Deep link is empty');
    const link = parseLink(text);
    if (link?.deep_link_sub10 !== DEEP_LINK_TO_ENTITY || !link.deep_link_sub1) {
      throw new Error('Invalid deep link format');
    }
    return link.deep_link_sub1;
  }

  /** From now on codes are looked up: each as soon as the forms are there, which means that somebody is signed in. */
  waitAndSetupDeepLinkToEntity(): void {
    if (this.isWaitingForCodes || !Capacitor.isNativePlatform()) return;
    this.isWaitingForCodes = true;
    this.store
      .select(({ deepLinkState, formState }) => formState.availableForms && deepLinkState.deepLinkId)
      .subscribe(deepLinkId => deepLinkId && this.deepLinkActions.getEntityDetails(deepLinkId));
  }

  /**
   * With `updateLocation` the server notes where the thing was seen.
   * Fails when there was no reply and the device does not know the code, since the server may.
   */
  retrieveDeepLinkEntityDetail(
    code: string,
    entityType: DeepLinkEntityType,
    updateLocation = false,
  ): Observable<DeepLinkEntityDetail> {
    const findStored = () => this.findDeepLinkEntityOffline(code, entityType);
    if (!this.store.getState().networkStatus) return defer(findStored);
    return defer(() => this.popUpService.showLoading(null, 0)).pipe(
      switchMap(loadingId =>
        from(this.deepLinkEntityDetailUrl(code, entityType, updateLocation)).pipe(
          switchMap(url => this.networkService.get<DeepLinkEntityDetail>(url)),
          // nobody could close the loading overlay
          timeout(LOOKUP_LIMIT_MS),
          finalize(() => void this.popUpService.dismiss(loadingId)),
        ),
      ),
      catchError(error => {
        if (error instanceof HttpErrorResponse || error instanceof TimeoutError) return of(null);
        throw error;
      }),
      switchMap(async detail => {
        const found = detail ?? (await findStored());
        if (!detail && !found.equipment) throw new Error('The code could not be looked up');
        return found;
      }),
    );
  }

  async deepLinkEntityDetailUrl(
    code: string,
    entityType: DeepLinkEntityType,
    updateLocation: boolean,
  ): Promise<string> {
    const query = [`qrCodeId=${encodeURIComponent(code)}`, `entityTypeId=${entityType}`];
    if (updateLocation) {
      const coords = (await this.positionService.getPosition())?.coords;
      query.push(
        `latitude=${coords?.latitude ?? ''}`,
        `longitude=${coords?.longitude ?? ''}`,
        `locationLastModifiedByUserId=${this.store.getState().userState.user?.userId}`,
        'updateLocation=true',
      );
    }
    return `${this.networkService.serverUrl}/api/organisations/searchQRCode?${query.join('&')}`;
  }

  async findDeepLinkEntityOffline(code: string, entityType: DeepLinkEntityType): Promise<DeepLinkEntityDetail> {
    if (entityType !== DeepLinkEntityType.EQUIPMENT && entityType !== DeepLinkEntityType.ALL) return {};
    const equipments = await this.offlineService.getEquipments();
    const equipment = equipments?.find(({ linkingCode }) => linkingCode && linkingCode === code);
    return equipment ? { equipment } : {};
  }

  /** What the service could not resolve is read from the link itself. */
  private followLink({ status, deepLink }: DeepLinkResult): void {
    const isResolved = status && status !== 'NOT_FOUND' && status !== 'ERROR' && deepLink;
    const link = isResolved ? deepLink : parseLink(this.deepLinkFromFallback);
    this.deepLinkFromFallback = '';
    if (link?.deep_link_sub10 === DEEP_LINK_TO_ENTITY) this.handleDeepLinkToEntity(link);
    else if (link) this.handleLoginDeepLink(link);
  }

  private handleDeepLinkToEntity({ deep_link_sub1: code }: DeepLinkRecord): void {
    if (code) this.deepLinkActions.registerDeepLinkId(code);
  }

  /** Signs nobody in: the person sets a password by e-mail first. */
  private handleLoginDeepLink({ link, deep_link_sub1: email, deep_link_sub3: site }: DeepLinkRecord): void {
    if (!this.isInvitation(link) || !email || !EMAIL.test(email)) return;
    this.appActions.showAlertMessage(
      'Please check your email for instructions on how to reset your password.',
      `Welcome ${email}`,
    );
    const siteId = Number.parseInt(site ?? '', 10);
    if (siteId > 0) void this.offlineService.saveInvitation({ email, siteId });
  }

  /** Anybody can write a link; these come from where the app's own invitations lead. */
  private isInvitation(link: string): boolean {
    return Object.values(this.environment.attributionLinks).some(own => originOf(own) === originOf(link));
  }
}

/** Null for a text that is no link. */
function originOf(link: string): string | null {
  try {
    return new URL(link).origin;
  } catch {
    return null;
  }
}

/** Null for a text that is no link. */
function parseLink(link: string): DeepLinkRecord | null {
  try {
    const query = new URL(link).searchParams;
    return {
      link,
      deep_link_sub1: query.get('deep_link_sub1'),
      deep_link_sub3: query.get('deep_link_sub3'),
      deep_link_sub10: query.get('deep_link_sub10'),
    };
  } catch {
    return null;
  }
}

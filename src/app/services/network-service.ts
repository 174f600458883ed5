import { HttpClient, HttpContext, HttpErrorResponse, HttpHeaders, HttpResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Network, type ConnectionStatus } from '@capacitor/network';
import { catchError, defer, map, type Observable } from 'rxjs';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { KeyValueStore } from './key-value-store';
import { Logger, LogLevel } from './logger';
import { FORMER_REPLY, type FormerReply } from './long-list-interceptor';

export const ServerEnvironment = { DEV: 'Dev', DEMO: 'Demo', PROD: 'Prod' } as const;
export type ServerEnvironment = (typeof ServerEnvironment)[keyof typeof ServerEnvironment];

const MAINTENANCE_POLL_MS = 300_000;

/** The one road to the organisation's server; knows which server it is and whether it can be reached. */
@Injectable({ providedIn: 'root' })
export class NetworkService {
  private readonly appAction = inject(AppActions);
  private readonly environment = inject(APP_ENVIRONMENT);
  private readonly http = inject(HttpClient);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly store = inject(AppStore);

  private readonly environmentUrls: Record<string, string | undefined> = {
    [ServerEnvironment.DEV]: this.environment.testUrl,
    [ServerEnvironment.DEMO]: this.environment.demoUrl,
    [ServerEnvironment.PROD]: this.environment.prodUrl,
  };
  private lastNetworkStatus: ConnectionStatus | null = null;
  private inMaintenanceWindow = false;
  private maintenanceWindowMessage: string | null = null;
  private globalConstantPollingIntervalId: ReturnType<typeof setInterval> | null = null;

  private otherServerUrl: string | null = null;

  /** Without a trailing slash; every request's URL begins with it. */
  serverUrl = this.environment.prodUrl;
  readonly onDevice = Capacitor.isNativePlatform();

  constructor() {
    void Network.addListener('networkStatusChange', status => this.networkChanged(status));
    // what a browser asks for its status is fetched first, but somebody may sign in already
    if (!this.onDevice && navigator.onLine) this.networkChanged({ connected: true, connectionType: 'unknown' });
    void this.isOnline();
  }

  /** Chooses one of the edition's servers, or another one that the user's record names; the choice is remembered. */
  async setServer(environment?: ServerEnvironment, customDomain?: string): Promise<void> {
    Logger.log(LogLevel.INFO, 'network-service', 'setServer', 'Setting server:', environment, customDomain);
    this.serverUrl = customDomain ?? this.environmentUrls[environment ?? ''] ?? this.serverUrl;
    Configuration.setServer(this.serverUrl);
    await this.keyValueStore.set('serverDomain', customDomain);
    if (environment) {
      await this.keyValueStore.set('currentENV', environment);
    }
  }

  /** Whether to go where a server's reply sends its user; a plain connection could only lead back to that server. */
  mayFollow(domain: string): boolean {
    return domain.startsWith('https://') || domain.startsWith(new URL(this.serverUrl).origin);
  }

  /** At start-up: back to the server of the last run. */
  async restoreServer(): Promise<void> {
    const [environment, customDomain] = await Promise.all([
      this.keyValueStore.get<ServerEnvironment>('currentENV'),
      this.keyValueStore.get<string>('serverDomain'),
    ]);
    await this.setServer(environment ?? ServerEnvironment.PROD, customDomain ?? undefined);
  }

  /** Back to the edition's own server. */
  async resetServer(): Promise<void> {
    await this.setServer(await this.ownEnvironment());
  }

  async ownServerUrl(): Promise<string | undefined> {
    return this.environmentUrls[await this.ownEnvironment()];
  }

  /** Asks another server, which hears who is calling, while everybody else goes on with the app's own. */
  async lookAt<Reply>(serverUrl: string, ask: () => Promise<Reply>): Promise<Reply> {
    this.otherServerUrl = serverUrl;
    return ask().finally(() => (this.otherServerUrl = null));
  }

  /** Whether an address is on a server that may know who is calling. */
  isOrganisationServer(address: string): boolean {
    return [this.serverUrl, this.otherServerUrl].some(url => url && address.startsWith(`${url}/`));
  }

  /** Null means no news, as in a maintenance window; it never means an empty answer. */
  get<T>(url: string, former: FormerReply | null = null): Observable<T | null> {
    return this.request<T>('GET', url, undefined, former);
  }

  /** Null means that nothing was saved. */
  post<T>(url: string, body: unknown): Observable<T | null> {
    return this.request<T>('POST', url, body);
  }

  postFile<T>(url: string, fileName: string, blob: Blob): Observable<T | null> {
    const form = new FormData();
    form.append('file', blob, fileName);
    return this.postFiles(url, form);
  }

  postFiles<T>(url: string, form: FormData): Observable<T | null> {
    return this.request<T>('POST', url, form);
  }

  /** Asks the device anew. */
  async isOnline(): Promise<boolean> {
    return this.networkChanged(await Network.getStatus());
  }

  private networkChanged(status: ConnectionStatus): boolean {
    this.lastNetworkStatus = status;
    return this.updateNetworkConnectionType();
  }

  private async ownEnvironment(): Promise<ServerEnvironment> {
    return (await this.keyValueStore.get<ServerEnvironment>('currentENV')) ?? ServerEnvironment.PROD;
  }

  private request<T>(
    method: string,
    url: string,
    body?: unknown,
    former: FormerReply | null = null,
  ): Observable<T | null> {
    return defer(() => {
      this.appAction.setLastRequestUrl(url);
      return this.http.request<T>(method, url, {
        body,
        observe: 'response',
        context: new HttpContext().set(FORMER_REPLY, former),
      });
    }).pipe(
      map(response => this.handleMaintenanceWindow(response)),
      catchError(error => this.handleMaintenanceWindowError(error)),
    );
  }

  private handleMaintenanceWindow<T>(response: HttpResponse<T>): T | null {
    this.readMaintenanceWindow(response.headers);
    return this.inMaintenanceWindow ? null : response.body;
  }

  private handleMaintenanceWindowError(error: unknown): never {
    // a request that reached no server says nothing about its maintenance
    if (error instanceof HttpErrorResponse && error.status) {
      this.readMaintenanceWindow(error.headers);
    }
    throw error;
  }

  private readMaintenanceWindow(headers: HttpHeaders): void {
    this.inMaintenanceWindow = !!headers.get('maintenance_window_active');
    this.maintenanceWindowMessage = headers.get('maintenance_window_message_mobile');
    this.updateNetworkConnectionType();
  }

  private updateNetworkConnectionType(): boolean {
    const { connected, connectionType } = this.lastNetworkStatus ?? { connected: false, connectionType: 'none' };
    const isOnline = !this.inMaintenanceWindow && connected && connectionType !== 'none';
    Logger.log(LogLevel.DEBUG, 'network-service', 'updateNetworkConnectionType', 'NETWORK:', this.lastNetworkStatus);
    this.appAction.setNetworkConnectionType(
      connectionType,
      isOnline,
      this.inMaintenanceWindow,
      this.maintenanceWindowMessage,
    );
    this.pollWhileInMaintenanceWindow();
    return isOnline;
  }

  /** The constants are asked for although the app counts as offline: the first real answer ends the window. */
  private pollWhileInMaintenanceWindow(): void {
    if (this.inMaintenanceWindow) {
      this.globalConstantPollingIntervalId ??= setInterval(
        () => this.store.dispatch(this.appAction.loadGlobalConstant(-1, true)),
        MAINTENANCE_POLL_MS,
      );
    } else if (this.globalConstantPollingIntervalId) {
      clearInterval(this.globalConstantPollingIntervalId);
      this.globalConstantPollingIntervalId = null;
    }
  }
}

import { inject, Injectable } from '@angular/core';
import { concat, from, map, type Observable, of, switchMap, timeout } from 'rxjs';
import { withServerFiles } from '../forms/engine/answer-files';
import { findInstance } from '../forms/engine/instance-identity';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { PATIENCE_MS, unlessDone } from '../services/saving';
import { ServerOrDevice } from '../services/server-or-device';
import { oneOrNone } from '../services/shape';
import type { User } from '../signin/user';
import { AppStore } from '../store/app-store';
import { type Hazard, type HazardBoard, putHazards, readIds } from './hazard';

const LIMIT = 20_000;

const shape = oneOrNone((reply, name) => withServerFiles(records.hazardBoard(reply, name)));
const pathOf = (siteId: number) => `/api/formInstances/loadHazardBoard?siteId=${siteId}`;

@Injectable({ providedIn: 'root' })
export class HazardService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** What the device knows of the site's board first, then what the server says; null for a site that has none yet. */
  retrieveHazardBoard(siteId: number): Observable<HazardBoard | null> {
    const path = pathOf(siteId);
    const keep = async ([board]: [HazardBoard] | []) =>
      board ? this.offlineService.renew('hazardBoard', { ...board, siteId: board.siteId ?? siteId }) : null;
    const isShown = this.store.getState().hazardState.hazardBoard?.siteId === siteId;
    return from(this.offlineService.getHazardBoard()).pipe(
      switchMap(copy => {
        // the device keeps the board that was loaded last: nobody may take another site's hazards for this one's
        const isHeld = copy?.siteId === siteId;
        if (isShown || isHeld) {
          const news$ = this.serverOrDevice.news(path, shape).pipe(switchMap(keep));
          return isShown ? news$ : concat(of(copy), news$);
        }
        return this.serverOrDevice.ask(path, shape, { limit: LIMIT }).pipe(
          switchMap(reply => {
            if (!reply) throw new Error('The device has no copy of the hazard board');
            return keep(reply);
          }),
        );
      }),
      map(board => board && this.withWaiting(board)),
    );
  }

  acknowledgeHazards(
    { formInstanceId, siteId, siteName, whenCreated }: HazardBoard,
    hazardIds: string,
    { userId, firstName, lastName, organisationId }: User,
    organisationTimezone: string,
  ): Observable<unknown> {
    const url = `${this.networkService.serverUrl}/api/userAcknowledgement?organisationTimezone=${organisationTimezone}`;
    const userName = `${firstName} ${lastName}`;
    const whenLastUpdated = Date.now();
    const isDone = (board: HazardBoard | null | undefined) => {
      const held = readIds(board?.acknowledgedAnswerIds);
      return readIds(hazardIds).every(id => held.includes(id));
    };
    return this.networkService
      .post(url, {
        ...{ userId, formInstanceId, hazardIds, organisationId },
        ...{ siteId, siteName, userName, whenCreated, whenLastUpdated },
      })
      .pipe(
        timeout(LIMIT),
        map(reply => {
          if (reply === null && !this.store.getState().networkStatus)
            throw new Error('The server is under maintenance');
        }),
        unlessDone(() => this.askForBoard(siteId ?? 0).pipe(map(isDone))),
      );
  }

  /** The board as this phone would show it now; null while the server does not say. */
  loadBoard(siteId: number): Observable<HazardBoard | null> {
    return this.askForBoard(siteId, LIMIT).pipe(map(board => (board ? this.withWaiting(board) : null)));
  }

  /** As the server has it now: undefined for a site without one, and null when it does not say. */
  askForBoard(siteId: number, limit = PATIENCE_MS): Observable<HazardBoard | null | undefined> {
    return this.serverOrDevice
      .ask(pathOf(siteId), shape, { limit, copyAfter: 'any' })
      .pipe(map(reply => reply && reply[0]));
  }

  private withWaiting(board: HazardBoard): HazardBoard {
    const waiting = findInstance(this.store.getState().offlineState, board)?.answers;
    return waiting ? { ...board, answers: putHazards(board.answers, waiting as Hazard[]) } : board;
  }
}

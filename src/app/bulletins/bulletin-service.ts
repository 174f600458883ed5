import { inject, Injectable } from '@angular/core';
import { map, type Observable, switchMap, timeout } from 'rxjs';
import type { Staff } from '../people/staff';
import { StaffModel } from '../people/staff-model';
import { NetworkService } from '../services/network-service';
import { keepUnchanged } from '../services/same-list';
import { answered, rebaseEdits, unlessDone } from '../services/saving';
import { ServerOrDevice } from '../services/server-or-device';
import { storedShapes } from '../services/stored-values';
import { AppStore } from '../store/app-store';
import { isNoteThere, joinNotes } from '../store/join-notes';
import { findBy } from '../store/find-by';
import { type ActionEdit, type Bulletin, isClosedAction } from './bulletin';

const LIST_LIMIT_MSECS = 120_000;
const LOOK_LIMIT_MSECS = 60_000;
const SAVE_LIMIT_MSECS = 30_000;

const findHeld = findBy<Bulletin, 'bulletinId'>('bulletinId');

@Injectable({ providedIn: 'root' })
export class BulletinService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** The organisation's records, or those of one supplier: those that the device knows first, then those of the server. */
  getBulletins(organisationId: number, supplierId?: number | null): Observable<Bulletin[] | null> {
    const held = () => this.store.getState().bulletinState.bulletins;
    const isShown = this.store.getState().bulletinState.listStatus === 'known';
    const prepare = (reply: Bulletin[]) => {
      const bulletins = reply.map((record): Bulletin => ({
        ...record,
        bulletinLocalId: record.bulletinLocalId || record.bulletinId,
      }));
      return keepUnchanged(bulletins, ({ bulletinId }) => findHeld(held(), bulletinId));
    };
    return this.serverOrDevice
      .follow('bulletins', listPath(organisationId, supplierId), {
        isShown,
        prepare,
        limit: LIST_LIMIT_MSECS,
        copyAfter: 'none',
      })
      .pipe(map(({ isCopy, value }) => (isCopy && isShown ? held() : value)));
  }

  /** What the server itself has now, to see whether something has reached it; null when it does not say. */
  askForBulletins(): Observable<Bulletin[] | null> {
    const { organisationState, userState } = this.store.getState();
    const path = listPath(organisationState?.organisationId, userState.user?.supplierId);
    return this.serverOrDevice.ask(path, storedShapes.bulletins, { limit: LOOK_LIMIT_MSECS, copyAfter: 'any' });
  }

  /** Answers them in their order; null, as always, means that nothing was saved. */
  saveBulletins(bulletins: Bulletin[]): Observable<Bulletin[] | null> {
    return this.post('/api/bulletins/saveAll', bulletins);
  }

  changeBulletinStatus(
    id: number,
    status: Bulletin['status'],
    lastModifiedByUserId?: number,
  ): Observable<Bulletin | null> {
    return this.post('/api/bulletins/updateStatus', { id, status, lastModifiedByUserId });
  }

  /** Says how a corrective action stands now. What others have made of it meanwhile stays. */
  updateBulletin({ opened, edited }: ActionEdit): Observable<Bulletin> {
    return this.askForBulletins().pipe(
      answered(),
      switchMap(list => {
        const current = list.find(({ bulletinId }) => bulletinId === opened.bulletinId);
        if (!current) throw new Error('it is not there any more');
        const { user } = this.store.getState().userState;
        const [before, mine, theirs] = [opened, edited, current].map(({ closedNote }) => closedNote ?? '');
        const isClosedMeanwhile = isClosedAction(current) && !isClosedAction(opened);
        const action = {
          ...rebaseEdits({ opened, edited, current }),
          // nobody opens again what they have not seen closed
          ...(isClosedMeanwhile && { status: current.status }),
          closedNote: joinNotes(before, mine, theirs) || null,
          lastModifiedByUserId: user?.userId,
          lastModifiedByStaffId: user?.staffId,
        };
        return this.sendAction(action, theirs);
      }),
    );
  }

  /** A message from the user, to one person or, without one, to everybody. */
  createBulletin(staff: Staff | null, message: string, time = Date.now()): Bulletin {
    const { organisationState, userState } = this.store.getState();
    const { user } = userState;
    return {
      bulletinId: 0,
      message,
      type: 'ManualMobile',
      status: '',
      isAction: false,
      organisationId: organisationState?.organisationId ?? null,
      targetUserId: (staff?.userId ?? 0) > 0 ? staff!.userId : null,
      staffId: staff?.staffId ?? null,
      staffName: staff && StaffModel.displayName(staff),
      publishTime: time,
      publishUntil: time,
      whenCreated: time,
      whenLastModified: time,
      firstName: user?.firstName,
      lastName: user?.lastName,
      createdByUserId: user?.userId,
      modifiedByUserId: user?.userId,
      sentByLoggedInUser: true,
      canDelete: true,
    };
  }

  /** When only the reply was lost, the server's list shows the change. */
  private sendAction(bulletin: Bulletin, formerNote: string): Observable<Bulletin> {
    const hasChange = (saved: Bulletin) =>
      saved.bulletinId === bulletin.bulletinId &&
      isNoteThere(bulletin.closedNote ?? '', formerNote, saved.closedNote ?? '') &&
      (['status', 'priority'] as const).every(field => (saved[field] || null) === (bulletin[field] || null));
    const find = (list: Bulletin[]) => list.find(hasChange);
    return this.post<Bulletin>('/api/bulletins/update', bulletin).pipe(
      // a reply without a record says nothing of what was saved
      map(saved => (saved?.bulletinId ? saved : null)),
      unlessDone(() => this.askForBulletins().pipe(answered(), map(find))),
      answered(),
    );
  }

  private post<Reply>(path: string, body: unknown): Observable<Reply | null> {
    return this.networkService.post<Reply>(this.networkService.serverUrl + path, body).pipe(timeout(SAVE_LIMIT_MSECS));
  }
}

function listPath(organisationId: number | undefined, supplierId: number | null | undefined): string {
  const query = [
    ...(organisationId ? [`organisationId=${organisationId}`] : []),
    ...(supplierId ? [`supplierId=${supplierId}`] : []),
  ];
  return `/api/bulletins?${query.join('&')}`;
}

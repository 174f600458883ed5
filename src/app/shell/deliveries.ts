import { inject, Injectable, Injector, type Type } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { exhaustMap, filter, ignoreElements, switchMap, timer } from 'rxjs';
import { canUpload } from '../forms/waiting/upload-times';
import { Confirmation } from '../services/confirmation';
import { Logger, LogLevel } from '../services/logger';
import { Outbox, type Parcel, type UnsentKind } from '../services/outbox';
import { AppStore, type Epic } from '../store/app-store';
import type { AppState } from '../store/app-state';
import { replyUnless, workWhileSignedIn } from '../store/while-signed-in';

/** How a room sees to its records. */
export interface Delivery<Kind extends UnsentKind> {
  /** For changes: has the app show them as not saved yet. They are tried until the server has spoken. */
  show?(record: Parcel<Kind>['record']): void;
  /**
   * Looks for the record on the server and gives it what it lacks. False when the server has never had it; fails when
   * that cannot be told now, or something is left to do.
   */
  finish(parcel: Parcel<Kind>, signal: AbortSignal): Promise<boolean>;
  /** For new records: what the server lacks, in the middle of a sentence. */
  nameOf?(record: Parcel<Kind>['record']): string;
  /** In its editor, to be sent or given up: now, or the next time that one opens. */
  offer?(parcel: Parcel<Kind>, isWanted: boolean): Promise<void> | void;
}

/** Rarely needed, and not by the first page. */
const rooms: { [Kind in UnsentKind]: () => Promise<Type<Delivery<Kind>>> } = {
  action: async () => (await import('../bulletins/action-delivery')).ActionDelivery,
  messages: async () => (await import('../bulletins/message-delivery')).MessageDelivery,
  photo: async () => (await import('../equipment/photo-delivery')).PhotoDelivery,
  task: async () => (await import('../tasks/task-delivery')).TaskDelivery,
  taskChange: async () => (await import('../tasks/task-change-delivery')).TaskChangeDelivery,
};

/** The lists of the first page go before. */
const HEAD_START_MS = 3000;
const PAUSE_MS = 60_000;
const MOST_TRIES = 3;

/** Sees to what was on its way when the app was closed. */
@Injectable({ providedIn: 'root' })
export class Deliveries {
  private readonly confirmation = inject(Confirmation);
  private readonly injector = inject(Injector);
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);

  constructor() {
    // a browser keeps nothing: it asks before the page is closed over changes that the app shows as not saved
    const holdBack = (leaving: Event) => hasUnsavedChanges(this.store.getState()) && leaving.preventDefault();
    if (!Capacitor.isNativePlatform()) addEventListener('beforeunload', holdBack);
  }

  readonly deliver: Epic = () =>
    this.store
      .select(state => !!state.organisationState)
      .pipe(
        filter(Boolean),
        exhaustMap(() => this.deliverAll()),
        ignoreElements(),
      );

  private async deliverAll(): Promise<void> {
    await workWhileSignedIn(this.store, async signal => {
      let left = await this.outbox.takeLeft();
      for (const parcel of left) await this.show(parcel);
      for (let attempt = 1; left.length; attempt += 1) {
        await this.ready(signal, attempt > 1 ? PAUSE_MS : HEAD_START_MS);
        const failed: Parcel[] = [];
        for (const parcel of left) {
          if (!(await this.deliverOne(parcel, attempt === MOST_TRIES, signal))) failed.push(parcel);
        }
        left = failed;
      }
    }).catch(error => Logger.log(LogLevel.WARN, 'deliveries', 'deliverAll', 'given up', error));
  }

  private async show<Kind extends UnsentKind>({ kind, record }: Parcel<Kind>): Promise<void> {
    this.injector.get(await rooms[kind]()).show?.(record);
  }

  /** False when it is to be tried again. What the server will not take, the user has to decide about. */
  private async deliverOne<Kind extends UnsentKind>(
    parcel: Parcel<Kind>,
    isLastTry: boolean,
    signal: AbortSignal,
  ): Promise<boolean> {
    const delivery = this.injector.get(await rooms[parcel.kind]());
    // an earlier try may have come some of the way, or the user has seen to it
    const left = this.outbox.find(parcel);
    if (!left) return true;
    try {
      if (await delivery.finish(left, signal)) {
        // the user may have changed the same again meanwhile: the room of a change removes only that one
        if (!delivery.show) await this.outbox.remove(parcel.id);
        return true;
      }
    } catch (error) {
      signal.throwIfAborted();
      Logger.log(LogLevel.ERROR, 'deliveries', 'deliverOne', parcel.kind, error);
      if (!isLastTry) return false;
    }
    if (!delivery.nameOf || !delivery.offer) return false;
    await this.ready(signal);
    const unsent = this.outbox.find(parcel);
    if (!unsent) return true;
    const message = `We could not send ${delivery.nameOf(unsent.record)} before the app was closed.`;
    const isWanted = await this.confirmation.ask('Not sent', message, 'Open', 'Later');
    signal.throwIfAborted();
    await delivery.offer(unsent, isWanted);
    return true;
  }

  /** Nobody is disturbed over a form. */
  private ready(signal: AbortSignal, pause = 0): Promise<boolean> {
    const canUpload$ = timer(pause).pipe(switchMap(() => this.store.select(canUpload)));
    return replyUnless(signal, canUpload$.pipe(filter(Boolean)));
  }
}

const hasUnsavedChanges = ({ bulletinState, tasksState }: AppState) =>
  [
    ...bulletinState.unsavedActions.filter(({ isRefused }) => !isRefused),
    ...Object.values(tasksState.unsavedNotes),
    ...Object.values(tasksState.unsavedStatuses),
  ].some(Boolean);

import { inject, Injectable } from '@angular/core';
import { catchError, firstValueFrom, map, of } from 'rxjs';
import { Outbox } from '../services/outbox';
import { explainFailure, inTime, isRefusal, Unanswered } from '../services/saving';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { findMissingWork } from '../tasks/task';
import { TasksService } from '../tasks/tasks-service';
import { type ActionEdit, BulletinStatuses, isClosedAction } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { BulletinService } from './bulletin-service';

/** Saves what somebody has made of an action. A phone keeps it until the server has taken or refused it. */
@Injectable({ providedIn: 'root' })
export class ActionChanges {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly bulletinService = inject(BulletinService);
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);
  private readonly tasksService = inject(TasksService);

  /** The newest change of an action has those before it. */
  keep(edit: ActionEdit): Promise<void> {
    return this.outbox.keep('action', parcelIdOf(edit), edit);
  }

  forget(edit: ActionEdit): Promise<void> {
    return this.outbox.remove(parcelIdOf(edit), edit);
  }

  /** Fails while it is not known whether the server takes the change. */
  save(edit: ActionEdit) {
    return this.bulletinService.updateBulletin(edit).pipe(
      map(saved => {
        void this.forget(edit);
        const { opened, edited } = edit;
        if (edited.status !== opened.status && edited.status !== saved.status && isClosedAction(saved)) {
          this.appActions.showToastMessage('Somebody else has closed this action already');
        }
        return this.bulletinActions.bulletinUpdated({ ...saved, bulletinLocalId: opened.bulletinLocalId }, edit);
      }),
      catchError((error: unknown) => {
        if (!isRefusal(error) || error instanceof Unanswered) throw error;
        return of(this.fail(edit, error, true));
      }),
    );
  }

  /** The user knows, and the list shows again how the action stands, unless that is not known. */
  fail(edit: ActionEdit, error: unknown, isRefused = false) {
    if (isRefused) void this.forget(edit);
    const reason = explainFailure(error, '');
    const message = `There was an error updating the bulletin${reason && `: ${reason}`}`;
    this.appActions.showAlertMessage(message);
    this.bulletinActions.loadBulletins(this.store.getState().organisationState?.organisationId ?? 0, 0);
    return this.bulletinActions.bulletinUpdateError(message, edit, isRefused);
  }

  /** What the task of an action asks for before that is done; nothing where the server does not say. */
  async findMissingWork({ opened, edited }: ActionEdit): Promise<string | undefined> {
    const isDone = edited.status === BulletinStatuses.DONE && opened.status !== BulletinStatuses.DONE;
    if (!isDone || !opened.bulletinId) return undefined;
    const tasks$ = this.tasksService.askForTasks(opened.bulletinId).pipe(inTime());
    const [task] = await firstValueFrom(tasks$).catch(() => []);
    return task && findMissingWork(task);
  }
}

const parcelIdOf = ({ opened }: ActionEdit) => `action-${opened.bulletinId}`;

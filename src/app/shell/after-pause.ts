import { inject, Injectable } from '@angular/core';
import { debounceTime, filter, first, ignoreElements, map, switchMap, take, tap } from 'rxjs';
import { BulletinActions } from '../bulletins/bulletin-actions';
import { FormService } from '../forms/engine/form-service';
import { ServerOrDevice } from '../services/server-or-device';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { TasksActions } from '../tasks/tasks-actions';
import { HazardActions } from '../work/hazard-actions';

const LONG_PAUSE = 3 * 60_000;
/** A phone that wakes up takes its former network for the present one. */
const CONNECTED_AFTER = 1000;

/** Phones lie in pockets for hours while colleagues work: what they have done is asked for behind the page on show. */
@Injectable({ providedIn: 'root' })
export class AfterPause {
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formService = inject(FormService);
  private readonly hazardActions = inject(HazardActions);
  private readonly store = inject(AppStore);
  private readonly tasksActions = inject(TasksActions);

  private readonly onceConnected$ = inject(ServerOrDevice).canTellWhoAsks$.pipe(
    debounceTime(CONNECTED_AFTER),
    first(Boolean),
  );

  private offset = new Date().getTimezoneOffset();

  /** In another time zone, other forms belong to the day; reminders follow the list. */
  readonly followTimeZone: Epic = action$ =>
    action$.pipe(
      actionsOfType('APP_RUNNING_FOREGROUND'),
      map(() => new Date().getTimezoneOffset()),
      filter(offset => offset !== this.offset),
      tap(offset => {
        this.offset = offset;
        this.formService.reloadScheduledFormInstances();
      }),
      ignoreElements(),
    );

  readonly askForNews: Epic = action$ =>
    action$.pipe(
      actionsOfType('APP_RUNNING_BACKGROUND'),
      map(() => Date.now()),
      switchMap(left =>
        action$.pipe(
          actionsOfType('APP_RUNNING_FOREGROUND'),
          take(1),
          map(() => Date.now() - left > LONG_PAUSE),
        ),
      ),
      switchMap(isLong => this.onceConnected$.pipe(map(() => isLong))),
      tap(isLong => {
        // they may have been old before
        this.tasksActions.reloadTasksWithCooldown();
        if (!isLong) return;
        const { organisationState, siteState } = this.store.getState();
        this.formService.reloadScheduledFormInstances();
        this.bulletinActions.loadBulletins(organisationState!.organisationId, 0, true);
        if (siteState.selectedSite) this.hazardActions.hazardBoardLoad(siteState.selectedSite.siteId);
      }),
      ignoreElements(),
    );
}

import { inject, Injectable } from '@angular/core';
import { debounceTime, filter, first, ignoreElements, map, type Observable, switchMap, take, tap } from 'rxjs';
import { BulletinActions } from '../bulletins/bulletin-actions';
import { FormActions } from '../forms/engine/form-actions';
import { FormService } from '../forms/engine/form-service';
import { OpenFormNews } from '../forms/engine/open-form-news';
import { ServerOrDevice } from '../services/server-or-device';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { TasksActions } from '../tasks/tasks-actions';
import { HazardActions } from '../work/hazard-actions';

const MINUTE = 60_000;
const LONG_PAUSE = 3 * MINUTE;
/** A phone that wakes up takes its former network for the present one. */
const CONNECTED_AFTER = 1000;

/** Phones lie in pockets for hours while colleagues work: what they have done is asked for behind the page on show. */
@Injectable({ providedIn: 'root' })
export class AfterPause {
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly hazardActions = inject(HazardActions);
  private readonly openFormNews = inject(OpenFormNews);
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
    this.pauses(action$).pipe(
      tap(pause => {
        // they may have been old before
        this.tasksActions.reloadTasksWithCooldown();
        if (pause <= LONG_PAUSE) return;
        const { organisationState, siteState } = this.store.getState();
        this.formService.reloadScheduledFormInstances();
        this.bulletinActions.loadBulletins(organisationState!.organisationId, 0, true);
        const { pinnedInitialFormIds, siteId } = siteState.selectedSite ?? {};
        if (siteId) this.hazardActions.hazardBoardLoad(siteId);
        if (siteId && pinnedInitialFormIds) this.formActions.loadPinnedFormList(siteId, pinnedInitialFormIds);
      }),
      ignoreElements(),
    );

  /** Whoever goes on with a form has its newest answers before them. */
  readonly renewOpenForm: Epic = action$ =>
    this.pauses(action$).pipe(
      filter(pause => pause > MINUTE),
      switchMap(() => this.openFormNews.load()),
    );

  /** How long each has lasted, once the phone is connected again. */
  private pauses(action$: Parameters<Epic>[0]): Observable<number> {
    return action$.pipe(
      actionsOfType('APP_RUNNING_BACKGROUND'),
      map(() => Date.now()),
      switchMap(left =>
        action$.pipe(
          actionsOfType('APP_RUNNING_FOREGROUND'),
          take(1),
          map(() => Date.now() - left),
        ),
      ),
      switchMap(pause => this.onceConnected$.pipe(map(() => pause))),
    );
  }
}

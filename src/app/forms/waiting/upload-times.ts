import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import {
  delayWhen,
  EMPTY,
  expand,
  filter,
  first,
  ignoreElements,
  map,
  merge,
  of,
  skip,
  switchMap,
  tap,
  timer,
} from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { topOverlay } from '../../services/overlays';
import { actionsOfType } from '../../store/actions-of-type';
import { AppActions } from '../../store/app-actions';
import type { AppState } from '../../store/app-state';
import { AppStore, type Epic } from '../../store/app-store';
import { isHazardBoard } from '../../work/hazard';

const SETTLED_AFTER = 7000;
/** Of a team that comes back into coverage, each phone waits a little longer than another. */
const LONGEST_WAIT = 8000;
const FIRST_PAUSE = 60_000;
const LONGEST_PAUSE = 32 * FIRST_PAUSE;
/** Until somebody who was busy may be done. */
const NEXT_LOOK = 5000;
/** From these pages nobody is about to open a form that goes up. */
const UPLOAD_PAGES = ['home', 'to-do-list', 'checklist'];
/** These hold a form, or a hazard, as it was when they opened. */
const PAGES_WITH_FORM = /^\/(read-only-dynamic-form|add-edit-hazard|workflow-(approval|review))/;

export const canUpload = ({ formState, loginState, networkStatus, organisationState }: AppState) =>
  networkStatus && !!loginState.fireBaseUser && !!organisationState && !formState.isEditingForm;

const isAtRest = (state: AppState) => canUpload(state) && !state.offlineUploadInProgress;

/** Those that somebody has deleted on the server stay, but go nowhere. A site keeps its hazard board. */
export const formsToUpload = (state: AppState) =>
  state.offlineState.filter(
    form =>
      (!form.whenDeleted || isHazardBoard(form, state)) &&
      form.organisationId === state.organisationState?.organisationId,
  );

const countToUpload = (state: AppState) => (canUpload(state) ? formsToUpload(state).length : 0);

/** When the forms that wait on the phone go up by themselves. */
@Injectable({ providedIn: 'root' })
export class UploadTimes {
  private readonly appActions = inject(AppActions);
  private readonly router = inject(Router);
  private readonly store = inject(AppStore);

  /** After the network has come back, the user has signed in or a form was closed. */
  readonly uploadOnceSettled: Epic = () =>
    this.store.select(canUpload).pipe(
      filter(Boolean),
      // each time anew: a line that drops every few seconds never rests
      delayWhen(() => timer(SETTLED_AFTER + Math.random() * LONGEST_WAIT)),
      map(() => this.store.getState()),
      filter(
        state => isAtRest(state) && UPLOAD_PAGES.includes(state.currentPage ?? '') && Capacitor.isNativePlatform(),
      ),
      tap(({ currentPage }) => {
        Logger.log(LogLevel.INFO, 'upload-times', 'uploadOnceSettled', 'uploading, current page is', currentPage);
        this.appActions.uploadOfflineData();
      }),
      ignoreElements(),
    );

  /** What failed while nothing changed is tried again, after growing pauses and without disturbing anybody. */
  readonly uploadAgain: Epic = action$ =>
    merge(
      this.store.select(countToUpload),
      // a new hazard waits on the board that waits already
      action$.pipe(
        actionsOfType('HAZARD_ANSWER_SAVED'),
        map(() => countToUpload(this.store.getState())),
      ),
    ).pipe(
      switchMap(count => (count ? this.attempts() : EMPTY)),
      tap(() => this.appActions.uploadOfflineData(undefined, true)),
      ignoreElements(),
    );

  private attempts() {
    return of(0).pipe(
      expand(attempt =>
        timer(Math.min(FIRST_PAUSE * 2 ** attempt, LONGEST_PAUSE), NEXT_LOOK).pipe(
          first(() => this.isNobodyBusy()),
          map(() => attempt + 1),
        ),
      ),
      skip(1),
    );
  }

  private isNobodyBusy(): boolean {
    return isAtRest(this.store.getState()) && !PAGES_WITH_FORM.test(this.router.url) && !topOverlay();
  }
}

import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, exhaustMap, ignoreElements, map, of, switchMap, tap } from 'rxjs';
import { versionOf } from '../forms/engine/answer-merge';
import type { FormInstance } from '../forms/engine/form';
import { OfflineUpload } from '../forms/waiting/offline-upload';
import { FormSaving } from '../forms/engine/form-saving';
import { signAllAnswers } from '../forms/engine/form-signing';
import { askAgainAfter } from '../services/ask-again-after';
import type { Staff } from '../people/staff';
import { withApiTrace } from '../services/api-trace';
import { Logger, LogLevel } from '../services/logger';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';
import { type Hazard, type HazardBoard, HazardDuration, isLive, NO_BOARD, readIds, wordingOf } from './hazard';
import { HazardActions } from './hazard-actions';
import { HazardService } from './hazard-service';

const GONE =
  'Somebody has deleted this hazard, so your changes were not saved. If it is still there, please add it as a new one.';

@Injectable({ providedIn: 'root' })
export class HazardEpics {
  private readonly appActions = inject(AppActions);
  private readonly formSaving = inject(FormSaving);
  private readonly offlineUpload = inject(OfflineUpload);
  private readonly hazardActions = inject(HazardActions);
  private readonly hazardService = inject(HazardService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  /** Gives up the board of the site that was selected before. */
  readonly loadHazardBoard: Epic = action$ =>
    action$.pipe(
      actionsOfType('HAZARD_BOARD_LOAD'),
      switchMap(({ siteId }) =>
        askAgainAfter(action$.pipe(actionsOfType('HAZARD_ANSWER_SAVED', 'HAZARD_BOARD_HAZARDS_ACKNOWLEDGED')), () =>
          this.hazardService.retrieveHazardBoard(siteId),
        ).pipe(
          withApiTrace('loadHazardBoard'),
          map(hazardBoard => this.hazardActions.hazardBoardLoaded(hazardBoard)),
          catchError((error: Error) =>
            of(this.hazardActions.hazardBoardLoadError(error.message || 'There was an error loading the hazard board')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** Nobody confirms what they have not seen: the board may have changed since it was shown. */
  readonly acknowledgeHazards: Epic = action$ =>
    action$.pipe(
      actionsOfType('HAZARD_BOARD_ACKNOWLEDGE_HAZARDS'),
      exhaustMap(({ hazardBoard, liveHazards, user, organisationTimezone }) => {
        const { formInstanceId, siteId } = hazardBoard;
        const shown = new Set(liveHazards.map(wordingOf));
        return this.hazardService.loadBoard(siteId ?? 0).pipe(
          switchMap(board => {
            if (!board) throw new Error('The server has not said what is on the hazard board');
            const { answers, acknowledgedAnswerIds: former } = board;
            const live = (answers ?? []).filter(hazard => !hazard.whenDeleted && isLive(hazard, Date.now()));
            if (!live.every(hazard => shown.has(wordingOf(hazard)))) {
              this.appActions.showToastMessage('The hazards have changed. Please read them again.');
              return of({ formInstanceId, answers, acknowledgedAnswerIds: former });
            }
            const ids = live.flatMap(({ answerId }) => answerId ?? []);
            const acknowledgedAnswerIds = [...new Set([...readIds(former), ...ids])].join();
            return this.hazardService
              .acknowledgeHazards(hazardBoard, acknowledgedAnswerIds, user, organisationTimezone)
              .pipe(map(() => ({ formInstanceId, acknowledgedAnswerIds })));
          }),
          map(news => this.hazardActions.hazardsAcknowledged(news)),
          catchError((error: Error) => {
            this.appActions.showAlertMessage(
              'The hazards could not be marked as read. Please check your connection and try again.',
            );
            return of(
              this.hazardActions.hazardBoardLoadError(
                error.message || 'There was an error acknowledging new Hazard Answers',
              ),
            );
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly saveHazard: Epic = action$ =>
    action$.pipe(
      actionsOfType('HAZARD_ANSWER_SAVE'),
      concatMap(({ staff, hazard }) => {
        const { hazardBoard } = this.store.getState().hazardState;
        if (!hazardBoard) {
          this.appActions.showAlertMessage(...NO_BOARD);
          return of(
            this.hazardActions.hazardAnswerSaveError('Sorry we cannot find the Hazard Board form at the moment'),
          );
        }
        return this.formSaving.saveFormInstance(this.prepare(hazardBoard, hazard, staff)).pipe(
          withApiTrace('saveHazard'),
          map(saved => {
            const isGone = saved.answers?.some(
              ({ answerId, whenDeleted }) => whenDeleted && answerId === hazard.answerId,
            );
            if (isGone) {
              this.appActions.showAlertMessage(GONE);
              return this.hazardActions.hazardAnswerSaveError(GONE);
            }
            this.tellSaved(hazard, saved.isSavedOffline);
            if (!hazard.answerId && !saved.isSavedOffline) this.lookAgain(saved, hazard);
            return this.hazardActions.hazardAnswerSaved(saved as HazardBoard);
          }),
          catchError((error: unknown) => {
            Logger.log(LogLevel.ERROR, 'hazard-epics', 'saveHazard', 'error:', error);
            return of(this.hazardActions.hazardAnswerSaveError(error));
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  /** What was saved and read shows without a network, too. */
  readonly keepHazardBoard: Epic = action$ =>
    action$.pipe(
      actionsOfType('HAZARD_ANSWER_SAVED', 'HAZARD_BOARD_HAZARDS_ACKNOWLEDGED'),
      tap(() => {
        const { hazardBoard } = this.store.getState().hazardState;
        if (hazardBoard) void this.offlineService.saveHazardBoard(hazardBoard);
      }),
      ignoreElements(),
    );

  /** The board with nothing but the hazard that is saved. */
  private prepare(board: HazardBoard, hazard: Hazard, staff: Staff): HazardBoard {
    const { organisationState, siteState } = this.store.getState();
    const now = Date.now();
    const changedFrom = [...(hazard.changedFrom ?? []), versionOf(hazard)];
    return {
      ...board,
      localId: board.localId || board.formInstanceId!,
      siteId: board.siteId || siteState.selectedSite?.siteId,
      whenCreatedInMobile: board.whenCreatedInMobile || now,
      whenLastModifiedInMobile: now,
      createdByStaffId: board.createdByStaffId || staff.staffId,
      lastModifiedByStaffId: staff.staffId,
      answers: signAllAnswers([{ ...hazard, changedFrom, whenLastModifiedInMobile: now }], staff) as Hazard[],
      startOfWeekDay: organisationState?.startOfWeekDay ?? 0,
      organisationTimezone: organisationState?.ianaTimezone,
      formFrequencyId: -1,
    };
  }

  /** One that was added in the same moment may have taken its place, and its id. */
  private lookAgain(saved: FormInstance, { answerText }: Hazard): void {
    const added = saved.answers?.filter(answer => answer.answerText === answerText);
    const instance = { ...saved, answers: added?.map(answer => ({ ...answer, answerId: null })) };
    this.offlineUpload.sent$.next({ instance, definition: null, whenArrived: Date.now() });
  }

  private tellSaved({ unitSymbol }: Hazard, isSavedOffline?: boolean | null): void {
    const shared = isSavedOffline
      ? 'Your Hazard is saved on this phone. Others will see it once it has been sent.'
      : 'Your new Hazard was added to the Hazard Board';
    const message =
      unitSymbol === HazardDuration.Draft
        ? 'Your Draft Hazard has been saved (Draft hazards are not visible in the list).'
        : shared;
    void this.popUpService.showToast({ message, position: 'bottom' }, 3000);
  }
}

import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of, range, throwError, toArray } from 'rxjs';
import { withApiTrace } from '../../services/api-trace';
import { Logger, LogLevel } from '../../services/logger';
import { PopUpService } from '../../services/pop-up-service';
import { actionsOfType } from '../../store/actions-of-type';
import { AppStore, type Epic } from '../../store/app-store';
import { whileSignedIn } from '../../store/while-signed-in';
import { prepareBulkAnswers } from './bulk-answers';
import { FormActions } from './form-actions';
import { FormSaving } from './form-saving';

/** A browser sends few requests at a time, and each has its own time limit. */
const SAVES_AT_A_TIME = 5;

/** Writes one answer into many instances, for the reports. */
@Injectable({ providedIn: 'root' })
export class BulkAnswerEpics {
  private readonly formActions = inject(FormActions);
  private readonly formSaving = inject(FormSaving);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  readonly saveBulkAnswers: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_BULK_SAVE_ANSWER'),
      mergeMap(change => {
        const useScheduledFormsInTeamMode = this.store.getState().organisationState?.useScheduledFormsInTeamMode;
        const instances = prepareBulkAnswers(change);
        const places$ = instances.length
          ? range(0, instances.length)
          : throwError(() => new Error('None of the rows is there any more'));
        return places$.pipe(
          mergeMap(
            place =>
              this.formSaving
                .saveFormInstance({ ...instances[place], useScheduledFormsInTeamMode }, true)
                .pipe(map(saved => ({ place, saved }))),
            SAVES_AT_A_TIME,
          ),
          toArray(),
          withApiTrace('saveBulkAnswers'),
          map(results => {
            const { lockedCount } = change;
            const exception = `${lockedCount} ${lockedCount === 1 ? 'record' : 'records'} that can only be read`;
            if (lockedCount) this.presentToast(`Bulk changes saved, but for ${exception}`, 5000);
            else this.presentToast('Bulk changes saved');
            return this.formActions.bulkAnswersSaved(
              results.toSorted((one, other) => one.place - other.place).map(({ saved }) => saved),
            );
          }),
          catchError(error => {
            Logger.log(LogLevel.ERROR, 'form-epics', 'saveBulkAnswers', 'ERROR saving bulk changes:', error);
            this.presentToast('ERROR saving bulk changes');
            return of(this.formActions.bulkAnswersError(error));
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  private presentToast(message: string, duration = 2000): void {
    void this.popUpService.showToast({ message }, duration);
  }
}

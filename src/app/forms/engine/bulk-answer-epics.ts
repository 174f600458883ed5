import { inject, Injectable } from '@angular/core';
import { catchError, EMPTY, from, map, mergeMap, of, toArray } from 'rxjs';
import { withApiTrace } from '../../services/api-trace';
import { Logger, LogLevel } from '../../services/logger';
import { PopUpService } from '../../services/pop-up-service';
import { actionsOfType } from '../../store/actions-of-type';
import { AppActions } from '../../store/app-actions';
import { AppStore, type Epic } from '../../store/app-store';
import { whileSignedIn } from '../../store/while-signed-in';
import { prepareBulkAnswers } from './bulk-answers';
import type { FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormSaving } from './form-saving';
import { FormsBeingSaved } from './forms-being-saved';

/** A browser sends few requests at a time, and each has its own time limit. */
const SAVES_AT_A_TIME = 5;

/** Of the records that were to be changed. */
interface UnchangedCounts {
  failedCount: number;
  othersCount: number;
  lockedCount: number;
}

/** Writes one answer into many instances, for the reports. */
@Injectable({ providedIn: 'root' })
export class BulkAnswerEpics {
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly formSaving = inject(FormSaving);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  readonly saveBulkAnswers: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_BULK_SAVE_ANSWER'),
      mergeMap(change => {
        const useScheduledFormsInTeamMode = this.store.getState().organisationState?.useScheduledFormsInTeamMode;
        const instances = prepareBulkAnswers(change);
        if (!instances.length) {
          this.presentToast('ERROR saving bulk changes');
          return of(this.formActions.bulkAnswersError('None of the rows is there any more'));
        }
        return from(instances).pipe(
          mergeMap(
            instance =>
              this.save({ ...instance, useScheduledFormsInTeamMode }).pipe(
                catchError(error => {
                  Logger.log(LogLevel.ERROR, 'form-epics', 'saveBulkAnswers', 'ERROR saving bulk changes:', error);
                  return EMPTY;
                }),
              ),
            SAVES_AT_A_TIME,
          ),
          toArray(),
          withApiTrace('saveBulkAnswers'),
          map(saves => {
            // where a colleague has answered since the report was read, the row shows that now
            const othersCount = saves.filter(({ others }) => others?.replaced.length).length;
            const failedCount = instances.length - saves.length;
            this.tellOutcome({ failedCount, othersCount, lockedCount: change.lockedCount }, instances.length);
            const saved = saves.map(({ others: _others, sent: _sent, ...instance }) => instance);
            return this.formActions.bulkAnswersSaved(saved, failedCount + othersCount);
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  private save(instance: FormInstance) {
    const terms = { longTimeout: true, isOneOfMany: true };
    return this.formsBeingSaved.inTurn(instance, () => this.formSaving.send(instance, terms));
  }

  private tellOutcome({ failedCount, othersCount, lockedCount }: UnchangedCounts, count: number): void {
    if (failedCount || othersCount) {
      const message = [
        failedCount && `${failedCount} of ${count} records could not be saved. Please try again.`,
        othersCount &&
          `${othersCount} of ${count} records keep what others have answered meanwhile. Check them before you change them again.`,
        lockedCount && `Another ${lockedCount} can only be read.`,
      ];
      this.appActions.showAlertMessage(message.filter(Boolean).join(' '), 'ERROR saving bulk changes');
    } else if (lockedCount) {
      const exception = `${lockedCount} ${lockedCount === 1 ? 'record' : 'records'} that can only be read`;
      this.presentToast(`Bulk changes saved, but for ${exception}`, 5000);
    } else {
      this.presentToast('Bulk changes saved');
    }
  }

  private presentToast(message: string, duration = 2000): void {
    void this.popUpService.showToast({ message }, duration);
  }
}

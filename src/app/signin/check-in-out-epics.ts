import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import type { Form } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { FormService } from '../forms/engine/form-service';
import { withApiTrace } from '../services/api-trace';
import { OfflineServiceProvider } from '../services/offline-service';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { whileSignedIn } from './while-signed-in';

@Injectable({ providedIn: 'root' })
export class CheckInOutEpics {
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly loadCheckInForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOAD_CHECKIN_FORM'),
      mergeMap(({ formId }) =>
        this.formService.retrieveCheckInOutFormDetail(formId).pipe(
          withApiTrace('loadCheckInForm'),
          map(form => {
            if (!form) return this.formActions.formDetailLoadError('No CheckIn Form available');
            void this.offlineService.saveCheckInForm(form);
            this.loadLastCheckIn(form);
            return this.formActions.checkInFormLoaded(form);
          }),
          catchError((error: Error) => of(this.formActions.formDetailLoadError(error.message))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly loadCheckInFormInstances: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOAD_CHECKIN_FORM_INSTANCE'),
      mergeMap(({ formId, staffId, siteId }) =>
        this.formService.getLatestFormInstancesForForm(formId, staffId, siteId).pipe(
          withApiTrace('loadCheckInFormInstances'),
          map(formInstance =>
            formInstance
              ? this.formActions.checkInFormInstanceLoaded(formInstance)
              : this.formActions.formDetailLoadError('No CheckIn Form Instances available'),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  private loadLastCheckIn({ formId }: Form): void {
    const { siteState, userState } = this.store.getState();
    const site = siteState.selectedSite;
    if (site) this.formActions.loadCheckInFormInstance(formId, userState.user?.staffId ?? null, site.siteId);
  }
}

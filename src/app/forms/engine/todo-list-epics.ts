import { inject, Injectable } from '@angular/core';
import { filter, map, mergeMap, takeUntil } from 'rxjs';
import { whileSignedIn } from '../../store/while-signed-in';
import { actionsOfType } from '../../store/actions-of-type';
import { AppStore, type Epic } from '../../store/app-store';
import { FormActions } from './form-actions';
import { FormService } from './form-service';
import { whileSiteSelected } from './while-site-selected';

/** Keeps track of the induction that everybody on a site owes. */
@Injectable({ providedIn: 'root' })
export class TodoListEpics {
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly store = inject(AppStore);

  readonly configureSiteInductionForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_SITE_INDUCTION_CONFIGURE'),
      mergeMap(({ siteId }) =>
        this.formService.getLatestSiteInduction(siteId).pipe(
          map(({ induction, isKnown }) => this.formActions.siteInductionConfigured(induction, isKnown)),
          // the reply may not know of one that was filled in meanwhile
          takeUntil(
            action$.pipe(
              actionsOfType('FORM_INSTANCE_PROCESSED_AFTER_SAVE'),
              filter(({ siteInductionFormAnswered }) => siteInductionFormAnswered),
            ),
          ),
          whileSiteSelected(action$, siteId),
          whileSignedIn(this.store),
        ),
      ),
    );
}

import { inject, Injectable } from '@angular/core';
import { map, mergeMap } from 'rxjs';
import { whileSignedIn } from '../../store/while-signed-in';
import { actionsOfType } from '../../store/actions-of-type';
import { AppStore, type Epic } from '../../store/app-store';
import type { Site } from '../../sites/site';
import type { FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormService } from './form-service';
import { getAnswerDateRange, isDateInRange } from './scheduled-forms';
import { whileSiteSelected } from './while-site-selected';

/** Keeps track of two forms that everybody on a site owes: the day's pre-start and the site's induction. */
@Injectable({ providedIn: 'root' })
export class TodoListEpics {
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly store = inject(AppStore);

  readonly setupPrestart: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_INSTANCE_LIST_LOADED'),
      map(() => {
        const { formState, globalConstant } = this.store.getState();
        const initialFormId = globalConstant?.dailyPrestartInitialFormId;
        const form = initialFormId && formState.availableForms?.find(form => form.initialFormId === initialFormId);
        return this.formActions.prestartFormConfigured(form || null, this.findPreStart(initialFormId));
      }),
    );

  readonly answerPreStartForm: Epic = action$ =>
    action$.pipe(
      actionsOfType(
        'FORM_UPDATE_FORM_INSTANCE',
        'FORM_DYNAMIC_FORM_SAVED',
        'FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT',
        'FORM_INSTANCE_LOADED',
      ),
      map(({ formInstance, selectedSite }) => {
        const reason = this.whyNotTodaysPreStart(formInstance, selectedSite);
        return reason || !formInstance
          ? this.formActions.prestartFormInstanceSaveSkip(reason)
          : this.formActions.prestartFormInstanceSaved(formInstance);
      }),
    );

  readonly configureSiteInductionForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_SITE_INDUCTION_CONFIGURE'),
      mergeMap(({ siteId }) =>
        this.formService.getLatestSiteInduction(siteId).pipe(
          map(formInstance => this.formActions.siteInductionConfigured(formInstance)),
          whileSiteSelected(action$, siteId),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** Empty for the user's own of the selected day and site. */
  private whyNotTodaysPreStart(instance: FormInstance | null, site: Site | null): string {
    const { globalConstant, organisationState, selectedDate, userState } = this.store.getState();
    const initialFormId = globalConstant?.dailyPrestartInitialFormId;
    const staffId = userState.user?.staffId;
    const { dailyStart, dailyEnd } = getAnswerDateRange(selectedDate, organisationState?.startOfWeekDay);
    if (!instance || !site) return 'No form instance or selected site';
    if (!initialFormId || instance.initialFormId !== initialFormId) {
      return 'Form instance initial form id does not match daily pre-start';
    }
    if (instance.siteId !== site.siteId) return 'Pre-start form instance is for a different site';
    if (!staffId || instance.lastModifiedByStaffId !== staffId)
      return 'Pre-start form instance is for a different staff';
    return isDateInRange(instance, dailyStart, dailyEnd) ? '' : 'Pre-start form instance is for a different day';
  }

  /** The user's own of the selected day and site. */
  private findPreStart(initialFormId: number | undefined): FormInstance | null {
    const { formState, organisationState, selectedDate, siteState, userState } = this.store.getState();
    const staffId = userState.user?.staffId;
    const { dailyStart, dailyEnd } = getAnswerDateRange(selectedDate, organisationState?.startOfWeekDay);
    if (!initialFormId || !staffId) return null;
    return (
      formState.formInstances?.find(
        instance =>
          instance.initialFormId === initialFormId &&
          instance.lastModifiedByStaffId === staffId &&
          (!siteState.selectedSite || instance.siteId === siteState.selectedSite.siteId) &&
          isDateInRange(instance, dailyStart, dailyEnd),
      ) ?? null
    );
  }
}

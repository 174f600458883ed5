import { inject, Injectable } from '@angular/core';
import {
  distinctUntilChanged,
  EMPTY,
  filter,
  from,
  ignoreElements,
  map,
  mergeMap,
  startWith,
  switchMap,
  tap,
} from 'rxjs';
import { OfflineServiceProvider } from '../../services/offline-service';
import { actionsOfType } from '../../store/actions-of-type';
import type { AppState } from '../../store/app-state';
import { AppStore, type Epic } from '../../store/app-store';
import { hasSameFields } from '../../store/has-same-fields';
import { whileSignedIn } from '../../store/while-signed-in';
import { FormActions } from './form-actions';
import { FormService, type InstancesToLoad } from './form-service';
import { staffIdToAskFor } from './schedule-filter';
import { getAnswerDateRange } from './scheduled-forms';

/** Others wait for their replies, too. */
const ASKED_AT_ONCE = 3;

/** What the need for former versions depends on. */
const sourcesOf = ({ formState, globalConstant, offlineState }: AppState) => ({
  availableForms: formState.availableForms,
  formerForms: formState.formerForms,
  formInstances: formState.formInstances,
  globalConstant,
  offlineState,
  pinnedFormInstances: formState.pinnedFormInstances,
});

/** A form may get a new version while somebody fills in the former one, or has done so for this week. */
@Injectable({ providedIn: 'root' })
export class FormerFormEpics {
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The server may not have one any more. */
  private readonly askedFor = new Set<number>();

  readonly readFormerForms: Epic = (_, state$) =>
    state$.pipe(
      map(({ formState }) => !!formState.availableForms),
      distinctUntilChanged(),
      switchMap(isOpen => (isOpen ? from(this.offlineService.getFormerForms()) : EMPTY)),
      tap(forms => void this.formActions.availableFormAdditionalFormsLoaded(forms ?? [])),
      ignoreElements(),
    );

  /** Without a network, what is not finished can be gone on with only by its own version. */
  readonly loadFormerForms: Epic = (_, state$) =>
    state$.pipe(
      map(sourcesOf),
      distinctUntilChanged(hasSameFields),
      mergeMap(sources => {
        const { formerForms } = sources;
        const { organisationState } = this.store.getState();
        // what was asked for somebody who has signed out has not come
        if (!formerForms) this.askedFor.clear();
        if (!formerForms || !organisationState) return EMPTY;
        const lacking = [...formerFormIds(sources)].filter(
          id => !this.askedFor.has(id) && !formerForms.some(({ formId }) => formId === id),
        );
        if (!lacking.length) return EMPTY;
        lacking.forEach(id => this.askedFor.add(id));
        return this.formService
          .retrieveFormsById(organisationState.organisationId, lacking)
          .pipe(whileSignedIn(this.store));
      }),
      tap(loaded => {
        loaded.forEach(({ formId }) => this.askedFor.delete(formId));
        const needed = formerFormIds(sourcesOf(this.store.getState()));
        const held = this.store.getState().formState.formerForms ?? [];
        const forms = [...held.filter(({ formId }) => needed.has(formId)), ...loaded];
        void this.offlineService.saveFormerForms(forms);
        this.formActions.availableFormAdditionalFormsLoaded(forms);
      }),
      ignoreElements(),
    );

  /**
   * The lists of the week and the month are asked for by the versions in use. Where they show a checklist as open, it may
   * have been done before it got its version: asked once for each site and day.
   */
  readonly loadInstancesOfFormerForms: Epic = action$ =>
    action$.pipe(
      actionsOfType('SITE_SELECT', 'CURRENT_DATE_SET', 'USER_LOGOUT'),
      startWith(null),
      switchMap(() => {
        const asked = new Set<string>();
        const nameOf = ({ initialFormId, periodStart }: InstancesToLoad) => `${initialFormId} ${periodStart}`;
        return action$.pipe(
          actionsOfType('FORM_INSTANCE_LIST_LOADED'),
          filter(({ periods }) => periods.some(({ source }) => source === 'server')),
          mergeMap(() => checklistsToAskFor(this.store.getState()).filter(wanted => !asked.has(nameOf(wanted)))),
          tap(wanted => asked.add(nameOf(wanted))),
          mergeMap(
            wanted =>
              this.formService
                .retrieveInstancesOfForm(wanted)
                .pipe(tap(list => void (list ?? asked.delete(nameOf(wanted))))),
            ASKED_AT_ONCE,
          ),
          filter(list => !!list && list.formInstances.length + list.goneInstances.length > 0),
          map(list =>
            this.formActions.formInstanceListLoadedFromEpic(list!.formInstances, false, [], list!.goneInstances),
          ),
        );
      }),
    );
}

/** The versions of registers, and of what is begun or waits here, where they are no longer in use. */
function formerFormIds(sources: ReturnType<typeof sourcesOf>): Set<number> {
  const { availableForms, formInstances, globalConstant, offlineState, pinnedFormInstances } = sources;
  const inUse = new Set(availableForms?.map(({ formId }) => formId));
  // the app has these by other ways
  const others = [globalConstant?.checkInCheckOutInitialFormId, globalConstant?.hazardBoardInitialFormId];
  return new Set(
    [...offlineState, ...pinnedFormInstances, ...(formInstances ?? []).filter(({ isComplete }) => !isComplete)]
      .filter(({ formId, initialFormId }) => !inUse.has(formId) && !others.includes(initialFormId ?? 0))
      .map(({ formId }) => formId),
  );
}

/** Those of the selected week and month that have a former version, and no instance of the present one. */
function checklistsToAskFor(state: AppState): (InstancesToLoad & { initialFormId: number })[] {
  const { formState, organisationState, selectedDate, siteState } = state;
  const range = getAnswerDateRange(selectedDate, organisationState?.startOfWeekDay);
  const inUse = new Map(formState.availableForms?.map(form => [form.initialFormId, form.formId]));
  return (['weekly', 'monthly'] as const).flatMap(period =>
    formState.scheduledForms[period]
      .filter(({ form, formInstanceId, localId }) => {
        const formId = inUse.get(form.initialFormId);
        return formId !== form.initialFormId && (form.formId !== formId || !(formInstanceId || localId));
      })
      .map(({ form }) => ({
        organisationId: organisationState?.organisationId ?? -1,
        initialFormId: form.initialFormId,
        periodStart: String(range[`${period}Start`]),
        periodEnd: String(range[`${period}End`]),
        siteId: siteState.selectedSite?.siteId,
        staffId: staffIdToAskFor(state),
      })),
  );
}

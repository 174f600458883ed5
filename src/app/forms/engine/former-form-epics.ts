import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import {
  distinctUntilChanged,
  EMPTY,
  filter,
  from,
  ignoreElements,
  map,
  mergeMap,
  type Observable,
  of,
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
import type { FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormService } from './form-service';
import type { InstanceList } from './instance-list';
import { staffIdToAskFor } from './schedule-filter';
import { firstVersionOf, getAnswerDateRange, isDateInRange } from './scheduled-forms';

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
        const nameOf = ({ initialFormId, start }: Checklist) => `${initialFormId} ${start}`;
        return action$.pipe(
          actionsOfType('FORM_INSTANCE_LIST_LOADED'),
          filter(({ periods }) => periods.some(({ source }) => source === 'server')),
          map(() => checklistsToAskFor(this.store.getState()).filter(checklist => !asked.has(nameOf(checklist)))),
          filter(checklists => checklists.length > 0),
          tap(checklists => checklists.forEach(checklist => asked.add(nameOf(checklist)))),
          mergeMap(checklists =>
            this.loadFormerInstances(checklists).pipe(
              tap(list => list ?? checklists.forEach(checklist => asked.delete(nameOf(checklist)))),
            ),
          ),
          filter(list => !!list && list.formInstances.length + list.goneInstances.length > 0),
          map(list =>
            this.formActions.formInstanceListLoadedFromEpic(list!.formInstances, false, [], list!.goneInstances),
          ),
        );
      }),
    );

  /** A short list of everything tells which there are: of most, none. */
  private loadFormerInstances(checklists: Checklist[]): Observable<InstanceList | null> {
    const state = this.store.getState();
    const wanted = {
      organisationId: state.organisationState?.organisationId ?? -1,
      periodStart: String(Math.min(...checklists.map(({ start }) => start))),
      periodEnd: String(Math.max(...checklists.map(({ end }) => end))),
      siteId: state.siteState.selectedSite?.siteId,
      staffId: staffIdToAskFor(state),
    };
    const compact = state.userState.user?.supplierId ? 1 : 2;
    return this.formService.loadFormInstanceList({ ...wanted, compact, longTimeout: true }).pipe(
      switchMap(listed => {
        if (!listed) return of(null);
        // what the device has of them may be gone
        const known = [...listed, ...(this.store.getState().formState.formInstances ?? [])];
        const formId = formerVersions(checklists, known);
        return formId.length ? this.formService.retrieveInstancesOfForms({ ...wanted, formId }) : EMPTY;
      }),
    );
  }
}

/** The versions of registers, and of what is begun or waits here, where they are no longer in use. */
function formerFormIds(sources: ReturnType<typeof sourcesOf>): Set<number> {
  const { availableForms, formInstances, globalConstant, offlineState, pinnedFormInstances } = sources;
  const inUse = new Set(availableForms?.map(({ formId }) => formId));
  // the app has these by other ways
  const others = [globalConstant?.checkInCheckOutInitialFormId, globalConstant?.hazardBoardInitialFormId];
  const yesterday = +dayjs().subtract(1, 'day').startOf('day');
  const open = (formInstances ?? []).filter(
    // of what was just finished, reminders may still be due
    ({ isComplete, whenLastModified }) => !isComplete || Number(whenLastModified) >= yesterday,
  );
  return new Set(
    [...offlineState, ...pinnedFormInstances, ...open]
      .filter(({ formId, initialFormId }) => !inUse.has(formId) && !others.includes(initialFormId ?? 0))
      .map(({ formId }) => formId),
  );
}

interface Checklist {
  initialFormId: number;
  /** The version in use. */
  formId: number;
  start: number;
  end: number;
}

/** Those of the selected week and month that have a former version, and no instance of the present one. */
function checklistsToAskFor({ formState, organisationState, selectedDate }: AppState): Checklist[] {
  const range = getAnswerDateRange(selectedDate, organisationState?.startOfWeekDay);
  const inUse = new Map(formState.availableForms?.map(form => [form.initialFormId, form.formId]));
  return (['weekly', 'monthly'] as const).flatMap(period =>
    formState.scheduledForms[period].flatMap(({ form, formInstanceId, localId }) => {
      const { initialFormId } = form;
      const formId = inUse.get(initialFormId);
      const isAnswered = form.formId === formId && !!(formInstanceId || localId);
      if (!formId || formId === initialFormId || isAnswered) return [];
      return { initialFormId, formId, start: range[`${period}Start`], end: range[`${period}End`] };
    }),
  );
}

/** In which these checklists were filled in. */
function formerVersions(checklists: Checklist[], instances: FormInstance[]): number[] {
  const byFirstVersion = new Map(checklists.map(checklist => [checklist.initialFormId, checklist]));
  const former = instances.filter(instance => {
    const checklist = byFirstVersion.get(firstVersionOf(instance));
    return (
      !!checklist && checklist.formId !== instance.formId && isDateInRange(instance, checklist.start, checklist.end)
    );
  });
  return [...new Set(former.map(({ formId }) => formId))];
}

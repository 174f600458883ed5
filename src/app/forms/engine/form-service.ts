import { inject, Injectable } from '@angular/core';
import { concat, defer, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { NetworkService } from '../../services/network-service';
import { OfflineServiceProvider } from '../../services/offline-service';
import * as records from '../../services/records';
import { keepUnchanged } from '../../services/same-list';
import { type Known, ServerOrDevice } from '../../services/server-or-device';
import { listOf, oneOrNone, type Shape } from '../../services/shape';
import { AppStore } from '../../store/app-store';
import { isHazardBoard } from '../../work/hazard';
import { withServerFiles } from './answer-files';
import { findInUse } from './available-forms';
import { chosenDay, selectedDayNow } from './automatic-answers';
import type { Answer, Form, FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormsBeingSaved } from './forms-being-saved';
import {
  byLastChange,
  findById,
  findInstance,
  mergeInstances,
  newerInstance,
  newest,
  putPinnedInstance,
} from './instance-identity';
import { type Covered, findGone, type InstanceList, periodsOf, type PeriodsToLoad } from './instance-list';
import { type ListSource, sourceOf } from './listed-periods';
import { dayJustEnded, momentAtNight } from './past-midnight';
import { getAnswerDateRange, isDateInRange, momentOf } from './scheduled-forms';

const SECONDS = 1000;

/** An instance as the server sends it: two fields bear other names. */
type InstanceReply = Omit<FormInstance, 'localId'> & {
  localId?: number | null;
  localid?: number | null;
  workflowContainerLabel?: string | null;
};

/** Which instances a list holds; without a field, those of all. */
export interface InstancesToLoad {
  organisationId: number;
  /** Epoch milliseconds, as text. */
  periodStart: string;
  periodEnd: string;
  formId?: number | number[] | null;
  initialFormId?: number | null;
  siteId?: number | null;
  staffId?: number | null;
  /** Without answers, and in the server's shortest form. */
  compact?: number;
  /** Long periods come without answers, and slowly. */
  longTimeout?: boolean;
}

/** Of one form or of several; none stands for all. */
export const formIdsOf = (formId: InstancesToLoad['formId']): number[] => [formId ?? []].flat().filter(id => id > 0);

/** What the server answers for an instance that has been deleted. */
export type DeletedInstance = Record<string, never>;
export const isDeleted = (instance: FormInstance | DeletedInstance): instance is DeletedInstance =>
  !Object.keys(instance).length;

/**
 * Forms and instances as the server has them, or the device's copy while the server has no news. An instance that waits
 * on the device for its upload is newer than the server's and stands in for it.
 */
@Injectable({ providedIn: 'root' })
export class FormService {
  private readonly formActions = inject(FormActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** What a screen hands over to the form page: the answer behind an action, the action, and a report's one answer. */
  answerToHighlight: Answer | null = null;
  relatedActionId: number | null = null;
  selectedRepeatedAnswer: Answer | null = null;

  retrieveFormInstanceList(wanted: InstancesToLoad): Observable<Known<FormInstance[]>> {
    return this.loadFormInstanceList(wanted).pipe(
      switchMap(async loaded => {
        const instances = loaded ?? (await this.storedFormInstanceList(wanted));
        const { offlineState } = this.store.getState();
        return { value: instances.map(instance => findInstance(offlineState, instance) ?? instance), isCopy: !loaded };
      }),
    );
  }

  /** Null while the server has no news. */
  loadFormInstanceList(
    wanted: InstancesToLoad,
    limit = (wanted.longTimeout ? 60 : 20) * SECONDS,
  ): Observable<FormInstance[] | null> {
    const { organisationId, periodStart, periodEnd, formId, initialFormId, siteId, staffId } = wanted;
    const { compact, longTimeout } = wanted;
    const formIds = formIdsOf(formId);
    const query = [
      `organisationId=${organisationId}&periodStart=${periodStart}&periodEnd=${periodEnd}`,
      `includeAnswers=${!longTimeout}&includeBulletins=true`,
      ...(formIds.length ? [`formId=${formIds}`] : []),
      ...Object.entries({ initialFormId, siteId, staffId, compact }).flatMap(([name, value]) =>
        Number(value) > 0 ? [`${name}=${value}`] : [],
      ),
    ].join('&');
    return this.ask(`/api/formInstances?${query}`, instances, limit).pipe(
      map(loaded => loaded && loaded.sort(byLastChange)),
    );
  }

  /** First what the device has of the period, unless it has been listed before, then what the server says. */
  followFormInstanceList(wanted: InstancesToLoad, isWhole: boolean): Observable<InstanceList> {
    const [start, end] = [Number(wanted.periodStart), Number(wanted.periodEnd)];
    const covered = (source: ListSource): Covered => ({
      ...wanted,
      periods: [{ start, end, formIds: formIdsOf(wanted.formId), source, isWhole: isWhole && source === 'server' }],
    });
    const copy$ = defer(async () => {
      const stored = await this.storedFormInstanceList(wanted);
      const ofPeriod = stored.filter(instance => isDateInRange(instance, start, end));
      return this.listOf(ofPeriod, { ...wanted, periods: [] });
    });
    const answer$ = defer(() => {
      const known = this.store.getState().formState.formInstances ?? [];
      return this.loadFormInstanceList(wanted).pipe(
        switchMap(loaded => this.listOf(loaded ?? [], covered(loaded && 'server'), loaded ? known : [])),
      );
    });
    const { listedPeriods } = this.store.getState().formState;
    return sourceOf(listedPeriods, start, end) === undefined ? concat(copy$, answer$) : answer$;
  }

  /** First what the device knows of today, unless the app shows it already, then what the server says. */
  retrieveFormInstancesForPeriods(wanted: PeriodsToLoad): Observable<InstanceList> {
    const { organisationId, siteId, staffId, range, weeklyFormIds, monthlyFormIds } = wanted;
    const query = [
      `organisationId=${organisationId}`,
      `periodStartDaily=${range.dailyStart}&periodEndDaily=${range.dailyEnd}`,
      'includeAnswers=true&includeBulletins=true',
      `periodStartWeekly=${range.weeklyStart}&periodEndWeekly=${range.weeklyEnd}&formIdWeekly=${weeklyFormIds}`,
      `periodStartMonthly=${range.monthlyStart}&periodEndMonthly=${range.monthlyEnd}&formIdMonthly=${monthlyFormIds}`,
      ...(siteId ? [`siteId=${siteId}`] : []),
      ...(staffId ? [`staffId=${staffId}`] : []),
    ].join('&');
    const { currentDate, formState, selectedDate } = this.store.getState();
    // of other days the device knows only what somebody has looked at; that which has just ended was today, too
    const isToday = selectedDate === currentDate || selectedDate === dayJustEnded();
    const isListed = sourceOf(formState.listedPeriods, range.dailyStart, range.dailyEnd) !== undefined;
    let known = formState.formInstances ?? [];
    const list = (instances: FormInstance[], source: ListSource, known?: FormInstance[]) =>
      this.listOf(instances, { ...wanted, periods: periodsOf(wanted, source) }, known);
    return this.serverOrDevice
      .followKept(`/api/formInstances/formInstancesForPeriods?${query}`, instances, {
        limit: 20 * SECONDS,
        copyAfter: 'any',
        isShown: isListed || !isToday,
        read: async () => {
          const stored = await this.storedFormInstancesForPeriods(wanted);
          known = [...known, ...(stored ?? [])];
          return stored && list(stored, isToday ? 'device' : null);
        },
        keep: loaded => list(loaded, 'server', known),
      })
      .pipe(switchMap(async ({ value }) => value ?? list([], null)));
  }

  /** Null when the device knows nothing of the site. */
  private async storedFormInstancesForPeriods(wanted: PeriodsToLoad): Promise<FormInstance[] | null> {
    const { siteId, range, weeklyFormIds, monthlyFormIds } = wanted;
    const stored = (await this.offlineService.getInstances()) ?? [];
    if (!stored.some(instance => !siteId || instance.siteId === siteId)) return null;
    const { availableForms } = this.store.getState().formState;
    const isOneOf = (formIds: number[], instance: FormInstance) =>
      formIds.includes((findInUse(availableForms, instance) ?? instance).formId);
    return stored.filter(
      instance =>
        isDateInRange(instance, range.dailyStart, range.dailyEnd) ||
        (isDateInRange(instance, range.weeklyStart, range.weeklyEnd) && isOneOf(weeklyFormIds, instance)) ||
        (isDateInRange(instance, range.monthlyStart, range.monthlyEnd) && isOneOf(monthlyFormIds, instance)),
    );
  }

  /** What there is of some forms. Null while the server has no news. */
  retrieveInstancesOfForms(wanted: InstancesToLoad & { formId: number[] }): Observable<InstanceList | null> {
    const [start, end, formIds] = [Number(wanted.periodStart), Number(wanted.periodEnd), wanted.formId];
    const known = this.store.getState().formState.formInstances ?? [];
    const covered: Covered = { ...wanted, periods: [{ start, end, formIds, source: 'server', isWhole: false }] };
    return this.loadFormInstanceList(wanted).pipe(
      // the period is known of these forms alone
      switchMap(async loaded => loaded && { ...(await this.listOf(loaded, covered, known)), periods: [] }),
    );
  }

  private async storedFormInstanceList({ formId, initialFormId }: InstancesToLoad): Promise<FormInstance[]> {
    const formIds = formIdsOf(formId);
    const stored = (await this.offlineService.getInstances()) ?? [];
    return stored.filter(instance =>
      formIds.length ? formIds.includes(instance.formId) : !initialFormId || instance.initialFormId === initialFormId,
    );
  }

  /**
   * A list with what waits on the device, and with the records that the app has already wherever there is no news. What
   * the app knew when it asked the server, and has forgotten since, was deleted meanwhile.
   */
  private async listOf(listed: FormInstance[], covered: Covered, known: FormInstance[] = []): Promise<InstanceList> {
    const { formInstances: held } = this.store.getState().formState;
    const { organisationId, siteId, periods } = covered;
    const instances = this.withWaiting(
      listed.filter(instance => findInstance(held, instance) || !findInstance(known, instance)).sort(byLastChange),
      waiting => waiting.organisationId === organisationId && (!siteId || waiting.siteId === siteId),
    ).map(instance => newerInstance(findInstance(held, instance), instance));
    return {
      formInstances: await keepUnchanged(instances, instance => findInstance(held, instance)),
      periods,
      goneInstances: findGone(known, listed, covered).filter(instance => !this.formsBeingSaved.find(instance)),
    };
  }

  /** Null without a network: the newest one is not known then. */
  getLatestFormInstancesForForm(
    formId: number,
    staffId?: number | null,
    siteId?: number | null,
  ): Observable<FormInstance | null> {
    const staff = staffId ? `&staffId=${staffId}` : '';
    const site = siteId ? `&siteId=${siteId}` : '';
    return this.ask(
      `/api/formInstances/latestFormInstances?formId=${formId}&includeAnswers=true${staff}${site}`,
      instances,
      5 * SECONDS,
    ).pipe(
      map(
        loaded =>
          loaded &&
          newest(
            this.withWaiting(
              loaded,
              waiting =>
                waiting.formId === formId &&
                (!staffId || waiting.createdByStaffId === staffId) &&
                (!siteId || waiting.siteId === siteId),
            ),
          ),
      ),
    );
  }

  /** Also a version that is not in use, which never changes. Null when neither the server nor the device has it. */
  retrieveFormDetail(formId: number, organisationId?: number): Observable<Form | null> {
    const former = this.store.getState().formState.formerForms?.find(form => form.formId === formId);
    if (former) return of(former);
    const organisation = organisationId ? `?organisationId=${organisationId}` : '';
    return this.ask(`/api/forms/detail/${formId}${organisation}`, oneOrNone(records.form), 4 * SECONDS).pipe(
      map(reply => {
        if (reply?.length) return reply[0];
        return this.store.getState().formState.availableForms?.find(form => form.formId === formId) ?? null;
      }),
    );
  }

  /** Those that the server has, as soon as it can be reached. */
  retrieveFormsById(organisationId: number, formIds: readonly number[]): Observable<Form[]> {
    const query = `organisationId=${organisationId}&formIds=${formIds.join('|')}`;
    return this.serverOrDevice.news(`/api/forms/details/?${query}`, listOf(records.form));
  }

  /** Null while the server has no news. */
  loadFormInstanceDetail(id: number, limit: number): Observable<FormInstance | DeletedInstance | null> {
    return this.ask(`/api/formInstances/detail?includeBulletins=true&id=${id}`, instanceOrDeleted, limit);
  }

  /** Null when neither the server nor the device has it. */
  retrieveFormInstanceDetail(id: number): Observable<FormInstance | DeletedInstance | null> {
    return this.loadFormInstanceDetail(id, 8 * SECONDS).pipe(
      switchMap(async reply => {
        if (reply) return reply;
        // one from a long list lacks its answers
        const stored = (await this.offlineService.getInstances())?.filter(({ answers }) => answers);
        return findById(stored ?? [], id) ?? null;
      }),
    );
  }

  /** The same, with what was saved here meanwhile; the state learns of the instance, or that it is gone. */
  retrieveAndSaveFormInstanceDetail(id: number): Observable<FormInstance | DeletedInstance | null> {
    return this.retrieveFormInstanceDetail(id).pipe(
      map(loaded => {
        if (!loaded) return null;
        if (isDeleted(loaded)) {
          this.formActions.formInstanceDeleted({ formInstanceId: id });
          return loaded;
        }
        return this.listNews(loaded);
      }),
    );
  }

  /** An instance as the server has it, with what was saved here meanwhile. */
  listNews(loaded: FormInstance): FormInstance {
    const { formState, offlineState } = this.store.getState();
    const instance =
      findInstance(offlineState, loaded) ?? newerInstance(findInstance(formState.formInstances, loaded), loaded);
    this.announceLoaded(instance);
    return instance;
  }

  announceLoaded(instance: FormInstance): void {
    const { organisationState, selectedDate, siteState } = this.store.getState();
    this.formActions.formInstanceLoaded(
      instance,
      selectedDate,
      siteState.selectedSite,
      organisationState?.startOfWeekDay,
    );
  }

  /** What has been begun of a form in a period, the first one first; nothing without a network. */
  findBegun(initialFormId: number, start: number, end: number): Observable<FormInstance[]> {
    const { organisationState, siteState } = this.store.getState();
    const wanted = {
      organisationId: organisationState?.organisationId ?? -1,
      siteId: siteState.selectedSite?.siteId,
      initialFormId,
      periodStart: String(start),
      periodEnd: String(end),
    };
    return this.loadFormInstanceList(wanted, 3 * SECONDS).pipe(
      map(loaded => (loaded ?? []).toSorted((one, other) => momentOf(one) - momentOf(other))),
    );
  }

  /** Addresses joined by commas. False when the server did not send it. */
  sendEmail(email: string, formInstanceId: number): Observable<boolean> {
    const url = `${this.networkService.serverUrl}/api/formInstances/emailWithTemplate`;
    return this.networkService.post<unknown>(url, { formInstanceId, email }).pipe(map(reply => !!reply));
  }

  /** The device's copy first; null when neither has it. */
  retrieveCheckInOutFormDetail(formId: number): Observable<Form | null> {
    const read = async () => {
      // the copy outlives a sign-out, and another organisation has another form
      const stored = await this.offlineService.getCheckInOutForm();
      return stored?.formId === formId ? stored : null;
    };
    return this.serverOrDevice
      .followKept(`/api/forms/detail/${formId}`, oneOrNone(records.form), {
        read,
        keep: ([form]) => (form ? this.offlineService.renew('checkInOutForm', form) : read()),
      })
      .pipe(
        map(({ value }) => value),
        distinctUntilChanged(),
      );
  }

  /** The latest instance of each form that is pinned to the site; the initial form ids are joined by commas. */
  retrievePinnedFormList(siteId: number, formIds: string): Observable<FormInstance[]> {
    return this.serverOrDevice
      .followKept(`/api/formInstances/latest?siteId=${siteId}&pinned=${formIds}`, instances, {
        copyAfter: 'any',
        read: async () => {
          const stored = (await this.offlineService.getPinnedFIList()) ?? [];
          return stored.filter(instance => instance.siteId === siteId);
        },
        keep: pinned => this.offlineService.renew('pinnedFIList', pinned),
      })
      .pipe(
        map(({ value }) => value),
        distinctUntilChanged(),
        map(pinned => this.waiting(waiting => waiting.siteId === siteId).reduce(putPinnedInstance, pinned ?? [])),
      );
  }

  /** The newest one of a register, whatever waits on this device. Null while there is no news, undefined without any. */
  loadNewestRegister(
    { initialFormId, siteId }: FormInstance,
    limit: number,
  ): Observable<FormInstance | null | undefined> {
    return this.ask(`/api/formInstances/latest?siteId=${siteId}&pinned=${initialFormId}`, instances, limit).pipe(
      map(loaded => loaded && loaded.find(register => register.initialFormId === initialFormId)),
    );
  }

  /** Whether somebody has done the site's induction; without a value, nobody knows. */
  getLatestSiteInduction(siteId: number): Observable<{ induction: FormInstance | null; isKnown: boolean }> {
    return this.serverOrDevice
      .followKept(`/api/forminstances/latestInduction?siteId=${siteId}`, oneOrNone(instance), {
        limit: 20 * SECONDS,
        copyAfter: 'any',
        read: async () => {
          const stored = await this.offlineService.getLatestSiteInduction();
          return stored?.siteId === siteId ? { latest: stored } : null;
        },
        keep: async ([latest = null]) => ({ latest: await this.offlineService.renew('latestSiteInduction', latest) }),
      })
      .pipe(
        map(({ value }) => {
          const initialFormId = this.store.getState().globalConstant?.siteInductionInitialFormId;
          const induction = newest(
            this.withWaiting(
              value?.latest?.siteId === siteId ? [value.latest] : [],
              waiting => waiting.siteId === siteId && waiting.initialFormId === initialFormId,
            ),
          );
          return { induction, isKnown: !!value || !!induction };
        }),
      );
  }

  /**
   * The moment that an instance opened now counts for: this time of the chosen day, or of that on which it is due; null
   * is today. What is begun at night counts for the day before only where it was due then.
   */
  getAnswerDate(dueDay?: string | null): string {
    const day = dueDay === undefined ? chosenDay(this.store.getState()) : dueDay;
    const isAtNight = day === dayJustEnded();
    if (!day || (isAtNight && !dueDay)) return String(Date.now());
    if (isAtNight) return String(+momentAtNight(day));
    // the first millisecond belongs to no day
    return String(Math.max(+selectedDayNow(day), getAnswerDateRange(day).dailyStart + 1));
  }

  reloadScheduledFormInstances(): void {
    const { formState, siteState } = this.store.getState();
    if (formState.availableForms) {
      this.formActions.loadFormInstanceForPeriod('All', formState.availableForms, siteState.selectedSite);
    }
  }

  private ask<Reply>(path: string, shape: Shape<Reply>, limit?: number): Observable<Reply | null> {
    return this.serverOrDevice.ask(path, shape, { limit });
  }

  private withWaiting(loaded: FormInstance[], belongs: (waiting: FormInstance) => boolean): FormInstance[] {
    return mergeInstances(loaded, this.waiting(belongs));
  }

  private waiting(belongs: (waiting: FormInstance) => boolean): FormInstance[] {
    const state = this.store.getState();
    // a hazard board that waits is no form that somebody fills in
    return state.offlineState.filter(waiting => !isHazardBoard(waiting, state) && belongs(waiting));
  }
}

/** Completes the record in place: nobody else holds a reply yet, and a day brings up to 3,000. */
const fromServer = (instance: InstanceReply) =>
  Object.assign(instance, {
    localId: instance.localid || instance.localId || instance.formInstanceId,
    // a field without a value would not come back from the device's copy, which would then pass for another record
    workflowName: instance.workflowContainerLabel || instance.workflowName || null,
    // only this device can say what waits on it
    isSavedOffline: false,
  });

const instance: Shape<FormInstance> = (reply, name) =>
  withServerFiles(records.formInstance(fromServer(reply as InstanceReply), name));
const instances = listOf(instance);
const instanceOrDeleted: Shape<FormInstance | DeletedInstance> = (reply, name) =>
  reply && isDeleted(reply as FormInstance | DeletedInstance) ? {} : instance(reply, name);

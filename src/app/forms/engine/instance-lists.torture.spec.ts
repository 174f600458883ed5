import { TestBed } from '@angular/core/testing';
import { Observable } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { chancesOf, randomNumbers, seedsToTry } from '../../../testing/random';
import { device, deviceAndServer, openStore, server, setOnline } from '../../../testing/stand-ins';
import { Logger } from '../../services/logger';
import type { Site } from '../../sites/site';
import { SiteActions } from '../../sites/site-actions';
import { AppActions } from '../../store/app-actions';
import type { AppStore } from '../../store/app-store';
import { OfflineFormEpics } from '../waiting/offline-form-epics';
import { OfflineUpload } from '../waiting/offline-upload';
import type { Form, FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormEpics } from './form-epics';
import { findInstance, freeLocalId, putInstance } from './instance-identity';

const STEPS = 120;
const SECOND = 1000;
const DAY = 24 * 60 * 60 * SECOND;
const today = '2026-03-04';
const site = { siteId: 1 } as Site;

/** A checklist that is due once today, and done by the user of this device or by a colleague with another one. */
interface Checklist {
  form: Form;
  isOwn: boolean;
  /** Of the user's own: begun for good, and signed. */
  isBegun: boolean;
  isSigned: boolean;
  isBusy: boolean;
  /** Of a colleague's, the newest record that has reached this device. */
  heard?: FormInstance;
}

const newChecklist = (formId: number): Checklist => ({
  form: {
    formId,
    initialFormId: formId,
    name: `Form ${formId}`,
    questions: [],
    isCheckList: true,
    formFrequencyIdentifier: 'Daily',
  },
  isOwn: formId > 3,
  isBegun: false,
  isSigned: false,
  isBusy: false,
});

beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

const seeds = seedsToTry();

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run instance-lists.torture
it.each(seeds)(
  'shows of each checklist the newest that is known, in whichever order it arrives (seed %i)',
  async seed => {
    const { chance, oneOf, random } = chancesOf(seed);
    vi.useFakeTimers({ now: new Date(`${today}T12:00`) });
    onTestFinished(() => void vi.useRealTimers());
    vi.spyOn(Math, 'random').mockImplementation(randomNumbers(seed));
    const checklists = [1, 2, 3, 4, 5, 6].map(newChecklist);
    let records: FormInstance[] = [];
    let waiting: FormInstance[] = [];
    let count = 0;
    let run = 0;
    let isUploading = false;
    let isConnected = true;
    let isTroubled = true;
    let store: AppStore;
    const formActions = () => TestBed.inject(FormActions);

    /** What is under way when the app ends comes to nothing. */
    const travel = async () => {
      const inRun = run;
      await new Promise(resolve => setTimeout(resolve, random() * (isTroubled && chance(0.3) ? 15 : 1) * SECOND));
      if (inRun !== run) await new Promise(() => undefined);
    };
    /** What the server has when a request reaches it, which may be long before or after the reply is read. */
    const answer = (isAsked: (record: FormInstance) => boolean) =>
      new Observable<FormInstance[] | null>(reader => {
        const reply = async () => {
          await travel();
          const fails = !isConnected || (isTroubled && chance(0.15));
          const found = structuredClone(records.filter(isAsked));
          await travel();
          if (reader.closed) return;
          if (!fails) for (const record of found) hear(record);
          reader.next(fails ? null : found);
          reader.complete();
        };
        void reply();
      });
    const hear = (record: FormInstance) => {
      const checklist = checklists.find(({ form }) => form.formId === record.formId)!;
      if (record.whenLastModified! > (checklist.heard?.whenLastModified ?? 0)) checklist.heard = record;
    };
    const write = (record: FormInstance): FormInstance => {
      const held = findInstance(records, record);
      const written = {
        ...held,
        ...record,
        formInstanceId: held?.formInstanceId ?? (count += 1),
        whenLastModified: (count += 1),
      };
      records = putInstance(records, written);
      return structuredClone(written);
    };

    const start = async () => {
      run += 1;
      isUploading = false;
      TestBed.resetTestingModule();
      TestBed.configureTestingModule({ providers: [deviceAndServer, { provide: OfflineUpload, useValue: {} }] });
      const { loadFormInstanceList, loadFormInstancesForPeriod } = TestBed.inject(FormEpics);
      const { syncFormInstancesToOfflineStorageReducer } = TestBed.inject(OfflineFormEpics);
      store = openStore(loadFormInstanceList, loadFormInstancesForPeriod, syncFormInstancesToOfflineStorageReducer);
      setOnline(isConnected);
      store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as never);
      store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 1, staffId: 40 } } as never);
      const organisation = { organisationId: 3, startOfWeekDay: 1, useScheduledFormsInTeamMode: true };
      store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation } } as never);
      TestBed.inject(AppActions).setCurrentDate(today);
      TestBed.inject(AppActions).setSelectedDate(today);
      store.dispatch(formActions().availableFormListLoaded(checklists.map(({ form }) => form)));
      openSite();
      TestBed.inject(AppActions).setOfflineData(waiting);
      formActions().formInstanceListLoaded(waiting, true);
    };
    const openSite = () => {
      const actions = TestBed.inject(SiteActions);
      actions.selectSite(site);
      store.dispatch(actions.siteSelected(site));
      loadDay();
    };
    const loadDay = () =>
      void formActions().loadFormInstanceForPeriod('All', store.getState().formState.availableForms!, site);
    const loadWeek = () => {
      const end = new Date(`${today}T23:59:59.999`).getTime();
      formActions().loadFormInstanceList(String(end - 7 * DAY + 1), String(end), 3, null, site.siteId, null, null);
    };
    const restart = () => {
      // the former run hears nothing more
      setOnline(false);
      // what neither the server nor the device has confirmed may be lost
      for (const checklist of checklists) {
        const isKept = records.concat(waiting).some(({ formId }) => formId === checklist.form.formId);
        Object.assign(checklist, { isBusy: false, isBegun: checklist.isBegun && isKept && !checklist.isBusy });
      }
      return start();
    };

    const actElsewhere = () => {
      const { form } = oneOf(checklists.filter(({ isOwn }) => !isOwn));
      const record = records.find(({ formId }) => formId === form.formId);
      if (record && chance(0.2)) records = records.filter(other => other !== record);
      else if (record) write({ ...record, isComplete: chance(0.7) });
      else write({ ...newInstance(form), localId: (count += 1) });
    };
    const newInstance = ({ formId, initialFormId }: Form): FormInstance => ({
      formId,
      initialFormId,
      localId: freeLocalId(store.getState().formState.formInstances),
      organisationId: 3,
      siteId: site.siteId,
      answerDate: String(Date.now()),
      whenCreatedInMobile: (count += 1),
      answers: [],
    });
    /** As the form page does, which a page of checklists leads to. */
    const fillIn = async () => {
      const checklist = oneOf(checklists.filter(({ isOwn, isSigned, isBusy }) => isOwn && !isSigned && !isBusy));
      if (!checklist || !store.getState().formState.scheduledForms.daily.length) return;
      const { formInstances } = store.getState().formState;
      const held = formInstances?.find(({ formId }) => formId === checklist.form.formId);
      const instance = { ...(held ?? newInstance(checklist.form)), isComplete: chance(0.5) };
      if (!held) formActions().updateFormInstance(instance, today, 1, site);
      Object.assign(checklist, { isBusy: true, isBegun: true });
      let saved: FormInstance | undefined;
      if (!findInstance(waiting, instance)) {
        await travel();
        saved = isConnected && chance(0.9) ? write({ ...instance, isSavedOffline: false }) : undefined;
        await travel();
      }
      if (!saved) {
        saved = { ...instance, isSavedOffline: true };
        waiting = putInstance(waiting, saved);
        TestBed.inject(AppActions).setOfflineData(waiting);
      }
      store.dispatch(formActions().formInstanceSaved(saved));
      Object.assign(checklist, { isBusy: false, isSigned: instance.isComplete });
    };
    const upload = async () => {
      const [instance] = waiting;
      if (!instance || !isConnected || isUploading) return;
      isUploading = true;
      await travel();
      const saved = write({ ...instance, isSavedOffline: false });
      await travel();
      isUploading = false;
      // it was saved again meanwhile
      if (!waiting.includes(instance)) return;
      waiting = waiting.filter(other => other !== instance);
      TestBed.inject(AppActions).setOfflineData(waiting);
      formActions().updateFormInstance({ ...saved, localId: instance.localId }, today, 1, site);
    };
    const moves = [
      ...Array.from({ length: 4 }, () => actElsewhere),
      ...Array.from({ length: 3 }, () => fillIn),
      loadDay,
      loadDay,
      loadWeek,
      upload,
      openSite,
      restart,
      () => setOnline((isConnected = chance(0.7))),
    ];

    const slots = () => store.getState().formState.scheduledForms.daily;
    const check = () => {
      for (const { form, heard, isBegun, isOwn, isSigned } of checklists) {
        const slot = slots().find(slot => slot.form.initialFormId === form.formId);
        // nobody has said yet what is done
        if (!slot) continue;
        if (isOwn) {
          if (isBegun) expect(slot.localId, form.name).toBeTruthy();
          if (isSigned) expect(slot.isComplete, form.name).toBe(true);
        } else if (heard && records.some(({ formInstanceId }) => formInstanceId === heard.formInstanceId)) {
          // a colleague may have begun anew, and nobody has said so far that the former one is gone
          expect(slot.formInstanceId, form.name).toBeTruthy();
          if (slot.formInstanceId !== heard.formInstanceId) continue;
          expect(slot.whenLastModified, form.name).toBeGreaterThanOrEqual(heard.whenLastModified!);
        }
      }
    };

    device.stored = {};
    const isToday = ({ answerDate }: FormInstance) => Number(answerDate) > Date.now() - DAY;
    server.replies = {
      '/api/formInstances/formInstancesForPeriods': answer(isToday),
      '/api/formInstances': answer(() => true),
    };
    await start();
    for (let step = 0; step < STEPS; step += 1) {
      void oneOf(moves)();
      await vi.advanceTimersByTimeAsync(random() * (chance(0.2) ? 15 : 1) * SECOND);
      check();
    }

    setOnline((isConnected = true));
    await vi.advanceTimersByTimeAsync(200 * SECOND);
    isTroubled = false;
    while (waiting.length) {
      void upload();
      await vi.advanceTimersByTimeAsync(40 * SECOND);
    }
    loadDay();
    await vi.advanceTimersByTimeAsync(40 * SECOND);
    const byForm = (list: { formInstanceId?: number | null; isComplete?: boolean | null; formId: number }[]) =>
      list.map(({ formId, formInstanceId, isComplete }) => [formId, formInstanceId, !!isComplete]).sort();
    expect(byForm(slots().flatMap(slot => (slot.formInstanceId ? { ...slot, formId: slot.form.formId } : [])))).toEqual(
      byForm(records),
    );
  },
);

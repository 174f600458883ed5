import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { withFormerChanges } from '../engine/answer-merge';
import { mergeAnswers } from '../engine/answers';
import { withFilesOnDevice } from '../engine/answer-files';
import type { FormAndInstance, FormInstance } from '../engine/form';
import { findInstance, freeLocalId, isSameInstance, putInstance } from '../engine/instance-identity';
import { rowKeyOfAnswer } from '../engine/question-rows';
import { savedAnswersOf } from '../engine/saved-instance';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { FormInstanceTable, type WaitingForm } from './form-instance-table';
import { Logger, LogLevel } from '../../services/logger';
import { Turns } from '../../services/turns';
import { type HazardBoard, isHazardBoard, putHazards } from '../../work/hazard';

/** What an earlier run of the app has not sent of a form. */
interface InterruptedSave {
  copy: string;
  instance: FormInstance;
}

/** The form as it waits on a phone, its new files among the app's own. */
export const asWaiting = (instance: FormInstance, signal: AbortSignal): Promise<FormInstance> =>
  withFilesOnDevice(
    {
      ...instance,
      isModifiedInOfflineMode: true,
      isSavedOffline: true,
      answerDate: instance.answerDate || String(Date.now()),
    },
    signal,
  );

/**
 * The forms that wait on this phone for their upload, each once and with its newest answers; the state mirrors them.
 * A form may be saved again while it goes up: whoever sends it changes and removes only what they have read.
 */
@Injectable({ providedIn: 'root' })
export class WaitingForms {
  private readonly appActions = inject(AppActions);
  private readonly store = inject(AppStore);
  private readonly table = inject(FormInstanceTable);

  private readonly turns = new Turns();
  /** Null until the table is first read. */
  private list: FormInstance[] | null = null;
  /** Where each form of the list is in the table. */
  private readonly keys = new WeakMap<FormInstance, number>();
  /** Those that have not found room in the table yet. */
  private interrupted: InterruptedSave[] = [];
  /** Of the forms that are on their way to the server. */
  private readonly copies = new Set<string>();
  private lastCopy = 0;

  /** At start-up; false when this phone cannot keep forms. */
  async open(): Promise<boolean> {
    const canKeepForms = await this.table.open();
    if (canKeepForms && Capacitor.isNativePlatform()) void this.removeSentPhotos();
    return canKeepForms;
  }

  load(): Promise<FormInstance[]> {
    return this.turns.take(() => this.readTable());
  }

  /** As it waits now; it may have been saved again, or be gone. */
  find(instance: FormInstance): Promise<WaitingForm | undefined> {
    return this.turns.take(() => this.findRow(instance));
  }

  /** Whether a form waits here, as far as it has been read. */
  has(instance: FormInstance): boolean {
    return !!findInstance(this.list, instance);
  }

  /**
   * Keeps what saves of a form are about to send, one after the other, in case the app is closed before the server has
   * it. Answers the name of the copy, which takes the place of the former one.
   */
  keepCopy(
    saves: readonly FormInstance[],
    signal: AbortSignal,
    open?: FormAndInstance,
    former?: string,
  ): Promise<string | undefined> {
    return this.turns.take(async () => {
      signal.throwIfAborted();
      // the copies of an earlier run are told from this one by being read first
      if (!this.list) await this.readTable();
      const files = await import('./safety-copies');
      let copy: string | undefined;
      if (saves.length) {
        const interrupted = this.interrupted.find(({ instance }) => isSameInstance(instance, saves[0]));
        const unsent = saves.reduce((kept, save) => this.withAllAnswers(save, open, kept), interrupted?.instance);
        copy = String((this.lastCopy += 1));
        await files.writeCopy(copy, JSON.stringify(unsent));
        this.copies.add(copy);
      }
      // a sign-out may have taken it away already
      if (former && former !== copy && this.copies.delete(former)) await files.removeCopy(former);
      return copy;
    });
  }

  /** Keeps a form, which may bring only its new answers, and answers it whole. */
  save(instance: FormInstance, signal?: AbortSignal, open?: FormAndInstance): Promise<FormInstance> {
    return this.turns.take(async () => {
      signal?.throwIfAborted();
      const isInterrupted = () => this.interrupted.some(save => isSameInstance(save.instance, instance));
      if (!this.list || isInterrupted()) await this.readTable();
      // its older answers would follow these
      if (isInterrupted()) throw new Error('There is no room for the form');
      const former = await this.findRow(instance);
      return this.put(this.withAllAnswers(instance, open, former?.instance), former);
    });
  }

  /** False when the form was saved again since, or is gone. */
  replace(form: WaitingForm): Promise<boolean> {
    return this.turns.take(async () => {
      const isReplaced = await this.table.replace(form);
      if (isReplaced) this.showKept(form);
      return isReplaced;
    });
  }

  /** False when the form was saved again since, or is gone. */
  remove(form: WaitingForm): Promise<boolean> {
    return this.turns.take(async () => {
      const isRemoved = await this.table.delete(form);
      if (isRemoved) this.show((this.list ?? []).filter(waiting => this.keys.get(waiting) !== form.key));
      return isRemoved;
    });
  }

  /** Answers how many there were. */
  clear(): Promise<number> {
    return this.turns.take(async () => {
      const count = await this.table.clear();
      this.interrupted = [];
      this.copies.clear();
      this.show([]);
      if (Capacitor.isNativePlatform()) await (await import('./safety-copies')).removeCopies();
      return count;
    });
  }

  private async removeSentPhotos(): Promise<void> {
    try {
      const { removeSentPhotos } = await import('./sent-photos');
      await removeSentPhotos(this.table);
    } catch (error) {
      // the next start tries again
      Logger.log(LogLevel.ERROR, 'waiting-forms', 'removeSentPhotos', error);
    }
  }

  private async readTable(): Promise<FormInstance[]> {
    const forms = await this.table.read();
    if (!this.list && Capacitor.isNativePlatform()) {
      this.interrupted = await readInterrupted();
      this.lastCopy = Math.max(0, ...this.interrupted.map(({ copy }) => numberOf(copy)));
    }
    forms.forEach(({ key, instance }) => this.keys.set(instance, key));
    this.list = forms.map(({ instance }) => instance);
    for (const save of this.interrupted) {
      await this.recover(save).catch(error =>
        Logger.log(LogLevel.ERROR, 'waiting-forms', 'readTable', 'an interrupted save finds no room', error),
      );
    }
    return this.show([...this.list, ...this.interrupted.map(({ instance }) => instance)]);
  }

  private async findRow(instance: FormInstance): Promise<WaitingForm | undefined> {
    const held = findInstance(this.list, instance);
    const key = held && this.keys.get(held);
    return key === undefined ? undefined : this.table.find(key);
  }

  /** From now on the form waits like the others. */
  private async recover(save: InterruptedSave): Promise<void> {
    // earlier saves may have come as far as the table
    const former = await this.findRow(save.instance);
    const answers = save.instance.answers?.filter(({ isFromServer }) => !isFromServer);
    const waiting = former
      ? this.withAllAnswers({ ...save.instance, answers }, undefined, former.instance)
      : save.instance;
    await this.put(waiting, former);
    this.interrupted = this.interrupted.filter(other => other !== save);
    const { removeCopy } = await import('./safety-copies');
    await removeCopy(save.copy);
  }

  /** The form with what is new of it in a save, also after a former one. Marks the answers that were not changed here. */
  private withAllAnswers(instance: FormInstance, open?: FormAndInstance, former?: FormInstance): FormInstance {
    const state = this.store.getState();
    if (isHazardBoard(instance, state)) {
      return { ...instance, answers: putHazards((former as HazardBoard | undefined)?.answers, instance.answers) };
    }
    const loaded = findInstance(state.formState.formInstances, instance);
    // the list is empty while a site's forms load
    const known = loaded?.answers ?? (open ? savedAnswersOf(open) : []);
    const unchanged = known
      // repeats may have taken other numbers since, and the copy of a register comes whole
      .filter(({ answerId }) => !instance.isRegisterCopy && (answerId || !former))
      .map(answer => ({ ...answer, isFromServer: !!answer.answerId }));
    const waiting = new Map(former?.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
    const changed = (instance.answers ?? []).map(answer => ({
      ...withFormerChanges(waiting.get(rowKeyOfAnswer(answer)), answer),
      isFromServer: undefined,
    }));
    // single answers do not undo a signature that waits
    const signature = former?.isSignedHere && instance.isSignedHere === false ? signatureOf(former) : {};
    return {
      ...instance,
      ...signature,
      isSignedHere: former?.isSignedHere || instance.isSignedHere,
      notesBefore: instance.notesBefore ?? former?.notesBefore,
      joinedInstanceId: instance.joinedInstanceId ?? former?.joinedInstanceId,
      formInstanceId: instance.formInstanceId || former?.formInstanceId || loaded?.formInstanceId,
      answers: mergeAnswers(mergeAnswers(unchanged, former?.answers ?? []), changed),
    };
  }

  private async put(instance: FormInstance, former?: WaitingForm): Promise<FormInstance> {
    const list = this.list!;
    const drawId = () => freeLocalId(list, this.store.getState().formState.formInstances);
    // the server may know the form by its local id already
    const localId = former?.instance.localId ?? (instance.localId || drawId());
    let key = former?.key ?? localId;
    // the row of another form, even of one that cannot be read, is never written over
    while (!former && (await this.table.isTaken(key))) key = drawId();
    // two saves within a millisecond are told apart too
    const whenAddedTime = Math.max(Date.now(), (former?.whenAddedTime ?? 0) + 1);
    const kept = { key, instance: { ...instance, localId }, whenAddedTime };
    await this.table.put(kept);
    this.showKept(kept);
    return kept.instance;
  }

  /** It may have become another one: what stays here of a form that is in approval. */
  private showKept({ key, instance }: WaitingForm): void {
    const list = (this.list ?? []).map(waiting => (this.keys.get(waiting) === key ? instance : waiting));
    this.keys.set(instance, key);
    this.show(putInstance(list, instance));
  }

  private show(list: FormInstance[]): FormInstance[] {
    this.list = list;
    this.appActions.setOfflineData(list);
    return list;
  }
}

const signatureOf = (form: FormInstance) => ({
  isComplete: form.isComplete,
  lastModifiedByStaffId: form.lastModifiedByStaffId,
  whenLastModifiedInMobile: form.whenLastModifiedInMobile,
  latitude: form.latitude,
  longitude: form.longitude,
});

/** Copies were not always numbered: those that an older version of the app has left come first. */
const numberOf = (copy: string) => Number(copy) || 0;

/** The newest copy of a form holds all that was unsent of it, unless the app was closed while it was written. */
async function readInterrupted(): Promise<InterruptedSave[]> {
  const saves: InterruptedSave[] = [];
  try {
    const { readCopies, removeCopy } = await import('./safety-copies');
    const copies = [...(await readCopies())].sort(([one], [other]) => numberOf(other) - numberOf(one));
    for (const [copy, text] of copies) {
      const instance = parse(copy, text);
      if (!instance || saves.some(newer => isSameInstance(newer.instance, instance))) await removeCopy(copy);
      else saves.push({ copy, instance });
    }
  } catch (error) {
    // the forms in the table can still go up
    Logger.log(LogLevel.ERROR, 'waiting-forms', 'readInterrupted', error);
  }
  return saves;
}

function parse(copy: string, text: string): FormInstance | undefined {
  try {
    return JSON.parse(text);
  } catch (error) {
    Logger.log(LogLevel.WARN, 'waiting-forms', 'parse', 'a copy is not whole', copy, error);
    return undefined;
  }
}

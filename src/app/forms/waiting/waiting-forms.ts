import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { mergeAnswers } from '../engine/answers';
import type { FormInstance } from '../engine/form';
import { withFormerChanges } from '../engine/form-merge';
import { FormsBeingSaved } from '../engine/forms-being-saved';
import { findInstance, freeLocalId, isSameInstance, putInstance } from '../engine/instance-identity';
import { rowKeyOfAnswer } from '../engine/question-rows';
import { savedAnswersOf } from '../engine/saved-instance';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { FormInstanceTable, type WaitingForm } from './form-instance-table';
import { Logger, LogLevel } from '../../services/logger';
import { Turns } from '../../services/turns';

/** A form whose save an earlier run of the app has not ended. */
interface InterruptedSave {
  copy: string;
  instance: FormInstance;
}

/**
 * The forms that wait on this phone for their upload, each once and with its newest answers; the state mirrors them.
 * A form may be saved again while it goes up: whoever sends it changes and removes only what they have read.
 */
@Injectable({ providedIn: 'root' })
export class WaitingForms {
  private readonly appActions = inject(AppActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly store = inject(AppStore);
  private readonly table = inject(FormInstanceTable);

  private readonly turns = new Turns();
  /** Null until the table is first read. */
  private list: FormInstance[] | null = null;
  /** Where each form of the list is in the table. */
  private readonly keys = new WeakMap<FormInstance, number>();
  /** Those that have not found room in the table yet. */
  private interrupted: InterruptedSave[] = [];
  /** Of the forms that are on their way to the server, by name. */
  private readonly copies = new Set<string>();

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

  /** Keeps a form while it is sent, in case the app is closed before the server has it. Answers the copy's name. */
  keepCopy(instance: FormInstance, signal?: AbortSignal): Promise<string> {
    return this.turns.take(async () => {
      signal?.throwIfAborted();
      // the copies of an earlier run are told from this one by being read first
      if (!this.list) await this.readTable();
      const { writeCopy } = await import('./safety-copies');
      const copy = await writeCopy(JSON.stringify(this.withAllAnswers(instance)));
      this.copies.add(copy);
      return copy;
    });
  }

  /** Once the server has the form, or it waits here. */
  async removeCopy(copy: string): Promise<void> {
    // a sign-out has taken it away already
    if (!this.copies.delete(copy)) return;
    const { removeCopy } = await import('./safety-copies');
    await removeCopy(copy);
  }

  /** Keeps a form, which may bring only its new answers, and answers it whole. */
  save(instance: FormInstance, signal?: AbortSignal): Promise<FormInstance> {
    return this.turns.take(async () => {
      signal?.throwIfAborted();
      const isInterrupted = () => this.interrupted.some(save => isSameInstance(save.instance, instance));
      if (!this.list || isInterrupted()) await this.readTable();
      // its older answers would follow these
      if (isInterrupted()) throw new Error('There is no room for the form');
      const former = await this.findRow(instance);
      return this.put(this.withAllAnswers(instance, former?.instance), former);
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
    if (!this.list && Capacitor.isNativePlatform()) this.interrupted = await readInterrupted();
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
    // the save may have come as far as the table
    if (!findInstance(this.list, save.instance)) await this.put(save.instance);
    this.interrupted = this.interrupted.filter(other => other !== save);
    const { removeCopy } = await import('./safety-copies');
    await removeCopy(save.copy);
  }

  /** Marks the answers that were not changed here. */
  private withAllAnswers(instance: FormInstance, former?: FormInstance): FormInstance {
    const loaded = findInstance(this.store.getState().formState.formInstances, instance);
    const open = this.formsBeingSaved.find(instance);
    // the list is empty while a site's forms load
    const known = loaded?.answers ?? (open ? savedAnswersOf(open) : []);
    const unchanged = known.map(answer => ({ ...answer, isFromServer: !!answer.answerId }));
    const waiting = new Map(former?.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
    const changed = (instance.answers ?? []).map(answer => ({
      ...withFormerChanges(waiting.get(rowKeyOfAnswer(answer)), answer),
      isFromServer: undefined,
    }));
    return {
      ...instance,
      isSignedHere: former?.isSignedHere || instance.isSignedHere,
      notesBefore: instance.notesBefore ?? former?.notesBefore,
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

  private showKept({ key, instance }: WaitingForm): void {
    this.keys.set(instance, key);
    this.show(putInstance(this.list ?? [], instance));
  }

  private show(list: FormInstance[]): FormInstance[] {
    this.list = list;
    this.appActions.setOfflineData(list);
    return list;
  }
}

async function readInterrupted(): Promise<InterruptedSave[]> {
  try {
    const { readCopies } = await import('./safety-copies');
    return [...(await readCopies())].flatMap(([copy, text]) => parse(copy, text) ?? []);
  } catch (error) {
    // the forms in the table can still go up
    Logger.log(LogLevel.ERROR, 'waiting-forms', 'readInterrupted', error);
    return [];
  }
}

function parse(copy: string, text: string): InterruptedSave | undefined {
  try {
    return { copy, instance: JSON.parse(text) };
  } catch (error) {
    // closed while the copy was written, before anything was sent
    Logger.log(LogLevel.WARN, 'waiting-forms', 'parse', 'a copy is not whole', error);
    return undefined;
  }
}

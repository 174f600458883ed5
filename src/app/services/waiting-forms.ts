import { inject, Injectable } from '@angular/core';
import { mergeAnswers } from '../forms/engine/answers';
import type { FormInstance } from '../forms/engine/form';
import { findInstance, freeLocalId, putInstance } from '../forms/engine/instance-identity';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { FormInstanceTable, type WaitingForm } from './form-instance-table';
import { Turns } from './turns';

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

  load(): Promise<FormInstance[]> {
    return this.turns.take(() => this.readTable());
  }

  find(localId: number): Promise<WaitingForm | undefined> {
    return this.turns.take(() => this.table.find(localId));
  }

  /** Whether a form waits here, as far as it has been read. */
  has(instance: FormInstance): boolean {
    return !!findInstance(this.list, instance);
  }

  /**
   * Keeps a form, which may bring only its new answers, and answers it whole. It gets another local id when a different
   * form waits under its own.
   */
  save(instance: FormInstance): Promise<FormInstance> {
    return this.turns.take(async () => {
      const list = this.list ?? (await this.readTable());
      const { formInstances } = this.store.getState().formState;
      const held = findInstance(list, instance);
      let localId = held?.localId ?? (instance.localId || freeLocalId(list, formInstances));
      // the row of another form, even of one that cannot be read, is never written over
      while (!held && (await this.table.isTaken(localId))) localId = freeLocalId(list, formInstances);

      const former = held && (await this.table.find(localId));
      const loaded = findInstance(formInstances, instance);
      const unchanged = (loaded?.answers ?? []).map(answer => ({ ...answer, isFromServer: !!answer.answerId }));
      const changed = (instance.answers ?? []).map(answer => ({ ...answer, isFromServer: undefined }));
      const kept: FormInstance = {
        ...instance,
        localId,
        formInstanceId: instance.formInstanceId || former?.instance.formInstanceId || loaded?.formInstanceId,
        answers: mergeAnswers(mergeAnswers(unchanged, former?.instance.answers ?? []), changed),
      };
      // two saves within a millisecond are told apart too
      const whenAddedTime = Math.max(Date.now(), (former?.whenAddedTime ?? 0) + 1);
      await this.table.put({ instance: kept, whenAddedTime });
      this.show(putInstance(list, kept));
      return kept;
    });
  }

  /** False when the form was saved again since, or is gone. */
  replace(form: WaitingForm): Promise<boolean> {
    return this.turns.take(() => this.table.replace(form));
  }

  /** False when the form was saved again since, or is gone. */
  remove(form: WaitingForm): Promise<boolean> {
    return this.turns.take(async () => {
      const { localId } = form.instance;
      const isRemoved = await this.table.delete(form);
      if (isRemoved) {
        this.list = this.list?.filter(waiting => waiting.localId !== localId) ?? null;
        this.appActions.removeSpecificOfflineData([localId]);
      }
      return isRemoved;
    });
  }

  /** Answers how many there were. */
  clear(): Promise<number> {
    return this.turns.take(async () => {
      const count = await this.table.clear();
      this.show([]);
      return count;
    });
  }

  private async readTable(): Promise<FormInstance[]> {
    const forms = await this.table.read();
    return this.show(forms.map(({ instance }) => instance));
  }

  private show(list: FormInstance[]): FormInstance[] {
    this.list = list;
    this.appActions.setOfflineData(list);
    return list;
  }
}

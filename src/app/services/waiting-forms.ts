import { inject, Injectable } from '@angular/core';
import { mergeAnswers } from '../forms/engine/answers';
import type { Answer, FormInstance } from '../forms/engine/form';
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

  /**
   * Keeps a form, which may bring only its new answers, and answers it whole. It gets another local id when a different
   * form waits under its own.
   */
  save(instance: FormInstance): Promise<FormInstance> {
    return this.turns.take(async () => {
      const list = this.list ?? (await this.readTable());
      const { formInstances } = this.store.getState().formState;
      const isTaken = list.some(({ localId }) => localId === instance.localId);
      const localId =
        findInstance(list, instance)?.localId ??
        (instance.localId && !isTaken ? instance.localId : freeLocalId(list, formInstances));

      const former = await this.table.find(localId);
      const loaded = findInstance(formInstances, instance);
      const kept: FormInstance = {
        ...instance,
        localId,
        formInstanceId: instance.formInstanceId || former?.instance.formInstanceId || loaded?.formInstanceId,
        answers: [loaded, former?.instance, instance].reduce<Answer[]>(
          (answers, record) => mergeAnswers(answers, record?.answers ?? []),
          [],
        ),
      };
      // two saves within a millisecond are told apart too
      const whenAddedTime = Math.max(Date.now(), (former?.whenAddedTime ?? 0) + 1);
      await this.table.put({ instance: kept, whenAddedTime });
      this.show(putInstance(list, kept));
      return kept;
    });
  }

  /** Answers the changed form; nothing when it was saved again since, or is gone. */
  replace(form: WaitingForm, instance: FormInstance): Promise<WaitingForm | undefined> {
    const changed = { ...form, instance };
    return this.turns.take(async () => ((await this.table.replace(changed)) ? changed : undefined));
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

  /** Answers how many there were. The state keeps showing them until it is told otherwise. */
  clear(): Promise<number> {
    return this.turns.take(() => {
      this.list = null;
      return this.table.clear();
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

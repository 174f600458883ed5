import { inject, Injectable } from '@angular/core';
import { Modals } from '../../services/modals';
import type { Form, FormInstance } from '../engine/form';

/** What a new form starts from; `merge` moves the answers of another version to the present one. */
export interface PickedForm {
  instance: FormInstance;
  merge: boolean;
}

/** Lets the user choose a form that was filled in before, to start a new one from. */
@Injectable({ providedIn: 'root' })
export class CompletedFormPicker {
  private readonly modals = inject(Modals);

  async pick(form: Form): Promise<PickedForm | undefined> {
    const load = async () =>
      (await import('./completed-form-picker-modal.component')).CompletedFormPickerModalComponent;
    return (await this.modals.open<PickedForm>(form.name || 'Completed forms', load, { form })).data;
  }
}

import { inject, Injectable } from '@angular/core';
import type { Form, FormInstance } from '../engine/form';
import { FormOpening } from './form-opening';

/** Lets the user choose a form that was filled in before, to start a new one from. */
@Injectable({ providedIn: 'root' })
export class CompletedFormPicker {
  private readonly formOpening = inject(FormOpening);

  async pick(_form: Form): Promise<{ instance: FormInstance; merge: boolean } | undefined> {
    void this.formOpening;
    return undefined;
  }
}

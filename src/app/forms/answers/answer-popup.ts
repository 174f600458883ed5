import { inject, Injectable } from '@angular/core';
import type { ModalOptions } from '@ionic/angular/common';
import { Modals } from '../../services/modals';
import type { AnswerEditResult } from '../engine/fill-answer';
import type { EditFieldParams } from './edit-field-params';

/** Lets the user edit one value in a popup. */
@Injectable({ providedIn: 'root' })
export class AnswerPopup {
  private readonly modals = inject(Modals);

  /** For a field that is kept as text. Undefined when the user closed it without saving. */
  async editText(params: EditFieldParams, options: Partial<ModalOptions> = {}): Promise<string | undefined> {
    const result = await this.edit({ disablePicture: true, ...params }, options);
    return result && String(result.value ?? '');
  }

  /** Undefined when the user closed it without saving. */
  async edit(params: EditFieldParams, options: Partial<ModalOptions> = {}): Promise<AnswerEditResult | undefined> {
    const load = async () => (await import('./edit-field.page')).EditFieldPage;
    const { data } = await this.modals.open<AnswerEditResult>('Edit answer', load, params, options);
    return data;
  }
}

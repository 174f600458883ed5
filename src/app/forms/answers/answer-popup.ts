import { inject, Injectable, type Type } from '@angular/core';
import type { ModalOptions } from '@ionic/angular/common';
import { Modals } from '../../services/modals';
import type { AnswerEditResult } from '../engine/fill-answer';
import type { AnswerCommonComponent } from './answer-common.component';
import { loadEditor } from './answer-editors';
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
    const answerType = params.overwriteAnswerType ?? params.questionDetail?.answerType ?? params.answerType;
    const props: EditFieldParams & { editor?: Type<AnswerCommonComponent> | null } = { ...params, answerType };
    // the popup opens with its editor or not at all
    const load = async () => {
      const [editor, { EditFieldPage }] = await Promise.all([loadEditor(answerType), import('./edit-field.page')]);
      props.editor = editor;
      return EditFieldPage;
    };
    const { data } = await this.modals.open<AnswerEditResult>('Edit answer', load, props, options);
    return data;
  }
}

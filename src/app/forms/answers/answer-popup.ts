import { inject, Injectable, type Type } from '@angular/core';
import type { ModalOptions } from '@ionic/angular/common';
import { Modals } from '../../services/modals';
import { AppStore } from '../../store/app-store';
import type { AnswerEditResult } from '../engine/fill-answer';
import type { QuestionAndAnswer } from '../engine/form';
import type { AnswerCommonComponent } from './answer-common.component';
import { loadEditor } from './answer-editors';
import type { EditFieldParams } from './edit-field-params';
import { editedField, type EditedField } from './edited-field';

/** Lets the user edit one value in a popup. */
@Injectable({ providedIn: 'root' })
export class AnswerPopup {
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);

  /** Fetches the editors of questions ahead of need. What cannot be had now is fetched when it is opened. */
  async prepare(questions: readonly QuestionAndAnswer[]): Promise<void> {
    const byType = new Map(questions.map(question => [question.answerType, question]));
    await import('./edit-field.page').catch(() => undefined);
    for (const questionDetail of byType.values()) await loadEditor(editedField({ questionDetail })).catch(() => null);
  }

  /** For a field that is kept as text. Undefined when the user closed it without saving. */
  async editText(params: EditFieldParams, options: Partial<ModalOptions> = {}): Promise<string | undefined> {
    const result = await this.edit({ disablePicture: true, ...params }, options);
    return result && String(result.value ?? '');
  }

  /** Undefined when the user closed it without saving. */
  async edit(params: EditFieldParams, options: Partial<ModalOptions> = {}): Promise<AnswerEditResult | undefined> {
    const field = editedField(params, this.store.getState().globalConstant?.dateTypeOptions);
    const props: { field: EditedField; editor?: Type<AnswerCommonComponent> | null } = { field };
    // the popup opens with its editor or not at all
    const load = async () => {
      const [editor, { EditFieldPage }] = await Promise.all([loadEditor(field), import('./edit-field.page')]);
      props.editor = editor;
      return EditFieldPage;
    };
    const { data } = await this.modals.open<AnswerEditResult>('Edit answer', load, props, options);
    return data;
  }
}

import { inject, Injectable } from '@angular/core';
import type { ModalOptions } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';
import type { AnswerEditResult } from './answer-common.component';
import type { EditFieldParams } from './edit-field.page';

/** Lets the user edit one value in a popup. */
@Injectable({ providedIn: 'root' })
export class AnswerPopup {
  private readonly modalController = inject(ModalController);

  /** Undefined when the user closed it without saving. */
  async edit(params: EditFieldParams, options: Partial<ModalOptions> = {}): Promise<AnswerEditResult | undefined> {
    const { EditFieldPage } = await import('./edit-field.page');
    const modal = await this.modalController.create({ ...options, component: EditFieldPage, componentProps: params });
    await modal.present();
    const { data } = await modal.onWillDismiss<AnswerEditResult>();
    return data;
  }
}

import { inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { Form, FormInstance } from '../engine/form';

/** Whether a copy of another version goes on, and whether its answers move to the present one. */
export interface VersionChoice {
  proceed: boolean;
  merge: boolean;
}

/** Asks what a new form becomes that starts from one of another version. */
@Injectable({ providedIn: 'root' })
export class VersionQuestion {
  private readonly alertController = inject(AlertController);

  async handleVersionMismatchBeforeDismiss(picked: FormInstance | null, form: Form): Promise<VersionChoice> {
    if (!picked) return { proceed: false, merge: false };
    if (picked.formId === form.formId) return { proceed: true, merge: false };
    const alert = await this.alertController.create({
      header: 'Form has been updated',
      message:
        'The questions in this form have changed. Do you want to apply your previous answers to the new version or fill out the old form?',
      buttons: [
        { text: 'CARRY OVER ANSWERS', role: 'merge' },
        { text: 'FILL OLD FORM', role: 'keep' },
        { text: 'CANCEL', role: 'cancel' },
      ],
    });
    await alert.present();
    const { role } = await alert.onDidDismiss();
    return { proceed: role === 'merge' || role === 'keep', merge: role === 'merge' };
  }
}

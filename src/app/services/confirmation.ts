import { inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';

/** Asks before something is done that the user may not want. */
@Injectable({ providedIn: 'root' })
export class Confirmation {
  private readonly alertController = inject(AlertController);
  private asked = '';

  /** A question that is being asked is not asked again, as after a second tap. */
  async ask(header: string, message: string, yes = 'Ok', no = 'Cancel'): Promise<boolean> {
    if (this.asked === message) return false;
    this.asked = message;
    try {
      const alert = await this.alertController.create({
        header,
        message,
        backdropDismiss: false,
        buttons: [
          { text: no, role: 'cancel' },
          { text: yes, role: 'confirm' },
        ],
      });
      await alert.present();
      return (await alert.onDidDismiss()).role === 'confirm';
    } finally {
      this.asked = '';
    }
  }
}

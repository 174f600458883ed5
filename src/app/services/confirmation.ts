import { inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';

/** Asks before something is done that the user may not want. */
@Injectable({ providedIn: 'root' })
export class Confirmation {
  private readonly alertController = inject(AlertController);

  async ask(header: string, message: string, yes = 'Ok', no = 'Cancel'): Promise<boolean> {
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
  }
}

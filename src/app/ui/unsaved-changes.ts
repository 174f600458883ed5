import { inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';

/** Asks before an editor closes on what the user has changed. */
@Injectable({ providedIn: 'root' })
export class UnsavedChanges {
  private readonly alertController = inject(AlertController);

  /** True when the user gives the changes up. */
  async mayBeLost(): Promise<boolean> {
    const alert = await this.alertController.create({
      header: 'Unsaved Changes',
      message: 'You have edited some data. Are you sure you want to leave?',
      backdropDismiss: false,
      buttons: [
        { text: 'No', role: 'cancel' },
        { text: 'Yes', role: 'confirm' },
      ],
    });
    await alert.present();
    return (await alert.onWillDismiss()).role === 'confirm';
  }
}

import { inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';

/** Asks before an editor closes on what the user has changed. */
@Injectable({ providedIn: 'root' })
export class UnsavedChanges {
  private readonly alertController = inject(AlertController);

  private question?: HTMLIonAlertElement;
  private answer?: Promise<boolean>;

  /** True when the user gives the changes up. Whoever tries to leave once more waits for the same answer. */
  mayBeLost(
    message = 'You have edited some data. Are you sure you want to leave?',
    [stay, leave] = ['No', 'Yes'],
  ): Promise<boolean> {
    // an editor looks at its second tap only after the first one has been answered
    return (this.answer ??= this.ask(message, stay, leave).finally(() => setTimeout(() => (this.answer = undefined))));
  }

  /** Takes the question back: all has been saved meanwhile, and the editor closes by itself. */
  withdraw(): void {
    void this.question?.dismiss(undefined, 'cancel');
  }

  private async ask(message: string, stay: string, leave: string): Promise<boolean> {
    const alert = (this.question = await this.alertController.create({
      header: 'Unsaved Changes',
      message,
      backdropDismiss: false,
      buttons: [
        { text: stay, role: 'cancel' },
        { text: leave, role: 'confirm' },
      ],
    }));
    await alert.present();
    // the editor goes with the question: nobody can tap on it in between
    return (await alert.onWillDismiss()).role === 'confirm';
  }
}

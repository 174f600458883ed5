import { inject, Injectable } from '@angular/core';
import { ChildrenOutletContexts } from '@angular/router';
import { AlertController } from '@ionic/angular/alert-controller';
import { mayLeavePage } from '../services/leaving';

/** Asks before an editor closes on what the user has changed. */
@Injectable({ providedIn: 'root' })
export class UnsavedChanges {
  private readonly alertController = inject(AlertController);
  private readonly outlets = inject(ChildrenOutletContexts);

  private question?: HTMLIonAlertElement;
  private answer?: Promise<boolean>;
  /** While somebody only wants to know whether there are any. */
  private search?: { isFound: boolean };

  /** True when the user gives the changes up. Whoever tries to leave once more waits for the same answer. */
  mayBeLost(
    message = 'You have edited some data. Are you sure you want to leave?',
    [stay, leave] = ['No', 'Yes'],
    header = 'Unsaved Changes',
  ): Promise<boolean> {
    if (this.search) {
      this.search.isFound = true;
      return Promise.resolve(false);
    }
    // an editor looks at its second tap only after the first one has been answered
    return (this.answer ??= this.ask(header, message, stay, leave).finally(() =>
      setTimeout(() => (this.answer = undefined)),
    ));
  }

  /** Takes the question back: all has been saved meanwhile, and the editor closes by itself. */
  withdraw(): void {
    void this.question?.dismiss(undefined, 'cancel');
  }

  /** Whether the page or an editor over it would ask now. Nobody is asked. */
  async areThere(): Promise<boolean> {
    const search = (this.search = { isFound: false });
    try {
      await mayLeavePage(this.outlets);
      for (const { canDismiss } of document.querySelectorAll('ion-modal')) {
        if (typeof canDismiss === 'function') await canDismiss(undefined, 'backdrop');
      }
    } finally {
      this.search = undefined;
    }
    return search.isFound;
  }

  private async ask(header: string, message: string, stay: string, leave: string): Promise<boolean> {
    const alert = (this.question = await this.alertController.create({
      header,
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

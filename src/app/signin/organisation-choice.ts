import { inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { Confirmation } from '../services/confirmation';
import { Outbox } from '../services/outbox';
import type { User } from './user';

/** The questions on the way to another organisation of the account. */
@Injectable({ providedIn: 'root' })
export class OrganisationChoice {
  private readonly alertController = inject(AlertController);
  private readonly confirmation = inject(Confirmation);
  private readonly outbox = inject(Outbox);

  /** One user stands for each organisation; none when the person cancels. */
  async chooseUser(users: User[]): Promise<User | undefined> {
    const sorted = users.toSorted((a, b) => a.organisationName.localeCompare(b.organisationName));
    const alert = await this.alertController.create({
      header: 'Select organisation',
      cssClass: 'multipleOrgPopup',
      backdropDismiss: false,
      inputs: sorted.map(user => ({
        type: 'radio',
        label: user.organisationName || `Organisation ${user.organisationId}`,
        value: user,
      })),
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        // without a choice the question stays open
        { text: 'Ok', role: 'confirm', handler: (user?: User) => !!user },
      ],
    });
    await alert.present();
    const { role, data } = await alert.onDidDismiss<{ values: User }>();
    return role === 'confirm' ? data?.values : undefined;
  }

  /** Whoever is on a site may still be there. Undefined when the person stays in this organisation. */
  async askAboutVisit(siteName: string | null | undefined): Promise<'checkOut' | 'stay' | undefined> {
    const alert = await this.alertController.create({
      header: 'You are checked in',
      message: `Do you want to check out of ${siteName || 'the site'} before you switch?`,
      backdropDismiss: false,
      buttons: [
        { text: 'Check out', role: 'checkOut' },
        { text: 'Stay checked in', role: 'stay' },
        { text: 'Cancel', role: 'cancel' },
      ],
    });
    await alert.present();
    const { role } = await alert.onDidDismiss();
    return role === 'checkOut' || role === 'stay' ? role : undefined;
  }

  /** Asks before forms that the server does not have are removed from the device. */
  async mayLoseOfflineForms(count: number): Promise<boolean> {
    if (!count) return true;
    return this.confirmation.ask(
      'Warning',
      `You have ${count} offline form(s). If you sign out, this data will be lost. Would you like to sign out?`,
    );
  }

  /** The same for what waits in the outbox. */
  async mayLoseUnsentRecords(): Promise<boolean> {
    if (await this.outbox.isEmpty()) return true;
    return this.confirmation.ask(
      'Warning',
      'A change, task, message or photo from this device has not reached the server yet. If you sign out, it will be lost. Would you like to sign out?',
    );
  }
}

import { inject, Injectable } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';

/** Lets the user choose one of a few things to do, from below. */
@Injectable({ providedIn: 'root' })
export class ActionSheet {
  private readonly actionSheetController = inject(ActionSheetController);
  private isOpen = false;

  /** Undefined when the user cancelled, and for the second tap on what has opened the sheet. */
  async choose<Choice>(buttons: { text: string; data: Choice }[], header?: string): Promise<Choice | undefined> {
    if (this.isOpen) return undefined;
    this.isOpen = true;
    try {
      const sheet = await this.actionSheetController.create({
        header,
        buttons: [...buttons, { text: 'Cancel', role: 'cancel' }],
      });
      await sheet.present();
      return (await sheet.onWillDismiss<Choice>()).data;
    } finally {
      this.isOpen = false;
    }
  }
}

import { Component, inject, input } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { PopoverController } from '@ionic/angular/popover-controller';

/** What the list of saved forms leaves out; any change closes the popover with both choices. */
@Component({
  selector: 'app-saved-forms-option',
  imports: [IonItem, IonList, IonToggle],
  template: `
    <ion-list lines="none">
      @if (showMyFormToggle()) {
        <ion-item>
          <ion-toggle [checked]="showMyFormOnly()" (ionChange)="close($event.detail.checked, showIncompleteOnly())">
            Only My Forms
          </ion-toggle>
        </ion-item>
      }
      <ion-item>
        <ion-toggle [checked]="showIncompleteOnly()" (ionChange)="close(showMyFormOnly(), $event.detail.checked)">
          Only Incomplete Forms
        </ion-toggle>
      </ion-item>
    </ion-list>
  `,
})
export class SavedFormsOptionComponent {
  private readonly popoverController = inject(PopoverController);

  readonly showIncompleteOnly = input(false);
  readonly showMyFormOnly = input(false);
  readonly showMyFormToggle = input(false);

  protected close(showMyFormOnly: boolean, showIncompleteOnly: boolean): void {
    void this.popoverController.dismiss({ showMyFormOnly, showIncompleteOnly });
  }
}

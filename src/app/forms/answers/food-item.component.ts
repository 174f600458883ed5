import { Component, inject, input, output } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Resource } from '../../library/resource';
import { Modals } from '../../services/modals';
import { AnswerAdditions } from './answer-additions';
import type { FoodItem } from './food-item';
import { PickedItemComponent } from './picked-item.component';

/** Lets people choose the food whose temperature they take, or name one that the library does not have. */
@Component({
  selector: 'app-food-item',
  imports: [IonButton, IonIcon, PickedItemComponent],
  template: `
    <div class="row">
      <app-picked-item
        [label]="isLocked() ? 'Selected Food Item' : 'Select Food Item'"
        [name]="item().name()"
        [isLocked]="isLocked() || !item().choices()"
        (pick)="select()"
      />
      @if (!isLocked()) {
        <ion-button fill="outline" aria-label="Add food item" (click)="add()">
          <ion-icon slot="icon-only" src="assets/icon/mdi/add.svg" aria-hidden="true" />
        </ion-button>
      }
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      display: block;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
    .row {
      display: flex;
      align-items: center;
    }
    ion-button {
      --border-color: var(--app-line);
      --border-width: 1px;
      --padding-start: 0;
      --padding-end: 0;

      flex: none;
      width: 48px;
      margin: 0 14px 0 0;
    }
  `,
})
export class FoodItemComponent {
  private readonly additions = inject(AnswerAdditions);
  private readonly alertController = inject(AlertController);
  private readonly modals = inject(Modals);

  readonly item = input.required<FoodItem>();
  readonly readOnly = input(false);
  readonly listTitle = input.required<string>();
  /** The user turns to a list or a dialog. */
  readonly opens = output();

  protected readonly isLocked = () => this.readOnly() || this.item().isLocked();

  protected async select(): Promise<void> {
    this.opens.emit();
    const load = async () => (await import('../../ui/item-select-list.component')).ItemSelectListComponent;
    const props = { type: 'maintenance', itemList: this.item().choices()!, title: this.listTitle() };
    const { data } = await this.modals.open<Resource>(this.listTitle(), load, props);
    if (!data) return;
    this.item().choose(data);
    this.additions.hasChanged.set(true);
  }

  protected async add(): Promise<void> {
    this.opens.emit();
    const alert = await this.alertController.create({
      header: 'Add food item',
      inputs: [{ name: 'newName', placeholder: 'What food are you testing?' }],
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        {
          text: 'Ok',
          handler: ({ newName }: { newName: string }) => {
            if (!newName.trim()) return;
            this.item().add(newName.trim());
            this.additions.hasChanged.set(true);
          },
        },
      ],
    });
    await alert.present();
  }
}

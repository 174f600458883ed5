import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { ResourceActions } from '../../src/app/library/resource-actions';
import { StaffActions } from '../../src/app/people/staff-actions';
import { AppStore } from '../../src/app/store/app-store';
import { ItemSelectListComponent } from '../../src/app/ui/item-select-list.component';
import { SampleComponent } from './sample.component';

const firstNames = ['Maya', 'Tāne', 'Aroha', 'Jonas', 'Priya', 'Wei', 'Sofia', 'Liam', 'Noor', 'Kiri'];
const lastNames = ['Reid', 'Walker', 'Ngata', 'Berg', 'Patel', 'Chen', 'Rossi', 'Murphy', 'Haddad', 'Tamihana'];
const faults = [
  [
    'Too warm',
    'The chiller door stood open. Close it, move what is above 5 °C to another chiller and measure again in half an hour.',
  ],
  ['Not cleaned', null],
  ['Seal torn', 'Order a new seal and tape the old one for the day.'],
];

@Component({
  selector: 'app-gallery-lists',
  imports: [IonButton, SampleComponent],
  template: `
    <app-sample name="Pick an item">
      @for (list of lists; track list.label) {
        <ion-button fill="outline" (click)="pick(list.inputs)">{{ list.label }}</ion-button>
      }
      <p role="status">{{ picked() }}</p>
    </app-sample>
  `,
})
export default class GalleryLists {
  private readonly modalController = inject(ModalController);

  protected readonly lists = [
    { label: '5,000 people', inputs: { type: 'staff' } },
    { label: 'Reasons', inputs: { type: 'snippetResources' } },
    {
      label: 'Food items',
      inputs: { type: 'maintenance', title: 'Food items', itemList: [{ name: 'Chicken' }, { name: 'Rice' }] },
    },
    { label: 'Nothing', inputs: { type: 'adhocForms', title: 'Form Library' } },
  ];
  protected readonly picked = signal('');

  constructor() {
    const store = inject(AppStore);
    const staff = Array.from({ length: 5000 }, (_, index) => ({
      staffId: index + 1,
      firstName: firstNames[index % 10],
      lastName: `${lastNames[Math.floor(index / 10) % 10]} ${index + 1}`,
    }));
    const reasons = faults.map(([name, description], index) => ({
      resourceId: index + 1,
      resourceTypeId: 6,
      name,
      description,
    }));
    store.dispatch(inject(StaffActions).staffListLoaded(staff as never));
    store.dispatch(inject(ResourceActions).resourceListLoaded(reasons as never, reasons as never));
  }

  protected async pick(componentProps: object): Promise<void> {
    const modal = await this.modalController.create({ component: ItemSelectListComponent, componentProps });
    await modal.present();
    const { data } = await modal.onWillDismiss<string | { name: string }>();
    this.picked.set(typeof data === 'object' ? data.name : (data ?? 'Nothing picked'));
  }
}

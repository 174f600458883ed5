import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { EquipmentActions } from '../../src/app/equipment/equipment-actions';
import { EquipmentPicker } from '../../src/app/equipment/equipment-picker';
import { ResourceActions } from '../../src/app/library/resource-actions';
import { listStaff } from '../../src/app/people/listed-person';
import type { Staff } from '../../src/app/people/staff';
import { StaffActions } from '../../src/app/people/staff-actions';
import { AppStore } from '../../src/app/store/app-store';
import { type Choice, ChoiceListComponent } from '../../src/app/ui/choice-list.component';
import { ItemSelectListComponent } from '../../src/app/ui/item-select-list.component';
import { nameOf } from './people';
import { SampleComponent } from './sample.component';

const machines = ['Excavator', 'Tower crane', 'Site generator', 'Scissor lift', 'Ute'];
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
  imports: [IonButton, IonSegment, IonSegmentButton, ChoiceListComponent, SampleComponent],
  template: `
    <app-sample name="Pick an item">
      @for (list of lists; track list.label) {
        <ion-button fill="outline" (click)="pick(list.inputs)">{{ list.label }}</ion-button>
      }
      <ion-button fill="outline" (click)="pickEquipment()">5,000 pieces of equipment</ion-button>
      <p role="status">{{ picked() }}</p>
    </app-sample>
    <app-sample name="Choose people">
      <ion-segment value="one" (ionChange)="isMultiple.set($event.detail.value === 'several')">
        <ion-segment-button value="one">One</ion-segment-button>
        <ion-segment-button value="several">Several</ion-segment-button>
      </ion-segment>
      <app-choice-list
        [choices]="people"
        [selectedIds]="chosen()"
        [isMultiple]="isMultiple()"
        (picked)="choose($event.staffId)"
      />
    </app-sample>
    <app-sample name="Choose teams, one of which stays">
      <app-choice-list
        isMultiple
        icon="group"
        [choices]="teams"
        [selectedIds]="chosenTeams()"
        (picked)="chosenTeams.set(['Riggers', $event])"
      />
    </app-sample>
  `,
  styles: `
    app-choice-list {
      height: 420px;
    }
  `,
})
export default class GalleryLists {
  private readonly equipmentPicker = inject(EquipmentPicker);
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
  protected readonly people: Choice<Staff>[];
  protected readonly teams = ['Riggers', 'Crane operators', 'First aid'].map((name): Choice<string> => ({
    id: name,
    name,
    details: ['12 staff members'],
    isFixed: name === 'Riggers',
    item: name,
  }));
  protected readonly chosenTeams = signal(['Riggers']);
  protected readonly isMultiple = signal(false);
  protected readonly chosen = signal([2]);

  constructor() {
    const store = inject(AppStore);
    const staff = Array.from({ length: 5000 }, (_, index) => ({
      staffId: index + 1,
      firstName: nameOf(index).firstName,
      lastName: `${nameOf(index).lastName} ${index + 1}`,
      position: index % 3 ? 'Riggers' : null,
      employer: index % 2 ? 'Site manager' : null,
    })) as Staff[];
    this.people = listStaff(staff);
    const reasons = faults.map(([name, description], index) => ({
      resourceId: index + 1,
      resourceTypeId: 6,
      name,
      description,
    }));
    const equipment = Array.from({ length: 5000 }, (_, index) => ({
      plantId: index + 1,
      name: `${machines[index % 5]} ${index + 1}`,
      primaryIdValue: `EQ-${index + 1}`,
      status: index % 7 ? 'active' : 'outOfService',
      plantCategoryId: index % 2 || null,
    }));
    const category = { plantCategoryId: 1, name: 'Odd ones', parentCategoryId: null };
    const equipmentActions = inject(EquipmentActions);
    equipmentActions.equipmentListLoaded(equipment as never);
    store.dispatch(equipmentActions.equipmentCategoryListLoaded([category] as never));
    store.dispatch(inject(StaffActions).staffListLoaded(staff));
    store.dispatch(inject(ResourceActions).resourceListLoaded(reasons as never, reasons as never));
  }

  protected choose(staffId: number): void {
    const others = this.chosen().filter(id => id !== staffId);
    if (this.isMultiple()) this.chosen.set(others.length < this.chosen().length ? others : [...others, staffId]);
    else this.chosen.set([staffId]);
  }

  protected async pickEquipment(): Promise<void> {
    const equipment = await this.equipmentPicker.pickEquipment();
    this.picked.set(equipment?.name ?? 'Nothing picked');
  }

  protected async pick(componentProps: object): Promise<void> {
    const modal = await this.modalController.create({ component: ItemSelectListComponent, componentProps });
    await modal.present();
    const { data } = await modal.onWillDismiss<string | { name: string }>();
    this.picked.set(typeof data === 'object' ? data.name : (data ?? 'Nothing picked'));
  }
}

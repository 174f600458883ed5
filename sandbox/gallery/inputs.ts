import { JsonPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { type AbstractControl, FormControl, FormGroup, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { PopoverController } from '@ionic/angular/popover-controller';
import dayjs from 'dayjs';
import type { AddressChange } from '../../src/app/services/map-service';
import { AppActions } from '../../src/app/store/app-actions';
import { CoreFieldType, CustomFieldType } from '../../src/app/store/custom-field-value';
import { AddressComponent } from '../../src/app/ui/address.component';
import type { DateRangeSelection } from '../../src/app/ui/date-range-service';
import { EmailInputComponent } from '../../src/app/ui/email-input.component';
import type { FormFieldConfig, SelectOption } from '../../src/app/ui/form-field-config';
import { FormInputComponent } from '../../src/app/ui/form-input.component';
import { FormTextAreaInputComponent } from '../../src/app/ui/form-text-area-input.component';
import { FormTimeInputComponent } from '../../src/app/ui/form-time-input.component';
import { ModalFormListInputComponent } from '../../src/app/ui/modal-form-list-input.component';
import { SelectDateButtonComponent } from '../../src/app/ui/select-date-button.component';
import { SelectDateRangeButtonComponent } from '../../src/app/ui/select-date-range-button.component';
import { SelectDateTimeButtonComponent } from '../../src/app/ui/select-date-time-button.component';
import { MapSampleComponent } from './map-sample.component';
import { SampleComponent } from './sample.component';

/** The state's name goes before each field's, since ids are unique in a page. */
const makeFields = (state: string): FormFieldConfig[] => {
  const field = (name: string, label: string, type: FormFieldConfig['type'], more: Partial<FormFieldConfig> = {}) => ({
    formControlName: `${state}-${name}`,
    label,
    type,
    isRequired: false,
    skipGenericCustomFieldTemplate: false,
    ...more,
  });
  return [
    field('name', 'Name', CustomFieldType.text, {
      isRequired: true,
      validationErrorMessage: 'Equipment name cannot contain the following characters: ^ $ ? * +',
    }),
    field('notes', 'Notes', CustomFieldType.textArea),
    field('year', 'Year of manufacture', CustomFieldType.year),
    field('ownership', 'Ownership', CoreFieldType.list, { options: 'ownership', isRequired: true }),
    field('supplier', 'Supplier', CoreFieldType.modalList, { options: 'suppliers', isRequired: true }),
    field('bought', 'Date of purchase', CustomFieldType.date, { isRequired: true }),
    field('distance', 'Distance', CustomFieldType.numeric, { unit: 'km|miles', precision: 1, isRequired: true }),
    field('weight', 'Weight', CustomFieldType.numeric, { unit: 'kg', precision: 0 }),
  ];
};

const options: Record<string, SelectOption[]> = {
  ownership: ['Owned', 'Leased', 'Hired'].map(label => ({ value: label.toLowerCase(), label })),
  suppliers: Array.from({ length: 5000 }, (_, index) => ({
    value: index + 1,
    label: `${['Harbour', 'Fern', 'Quay', 'Summit', 'Tui'][index % 5]} ${['Hire', 'Tools', 'Cranes'][index % 3]} ${index + 1}`,
    secondValue: index % 4 ? 'Plant hire' : undefined,
  })),
};

const filled = {
  name: 'Excavator with a name that is longer than any phone is wide, and then some',
  notes: 'Bucket teeth worn.\nNew ones are ordered.',
  year: 2019,
  ownership: 'hired',
  supplier: 4711,
  bought: '2025-03-05',
  distance: 12.5,
  distance_unit: 'miles',
  weight: 3400,
};

const noSymbols = ({ value }: AbstractControl) => (/[\^$?*+]/.test(value) ? { invalidCharacters: true } : null);

function makeState(name: string, values: Record<string, string | number> = {}) {
  const fields = makeFields(name);
  const group = new FormGroup<Record<string, FormControl>>({});
  for (const { formControlName, isRequired, unit } of fields) {
    const value = values[formControlName.split('-')[1]] ?? null;
    const validators = isRequired ? [Validators.required, noSymbols] : [noSymbols];
    group.addControl(formControlName, new FormControl(value, validators));
    if (unit) group.addControl(`${formControlName}_unit`, new FormControl(unit.split('|').at(-1)));
  }
  return { name, fields, group };
}

@Component({
  selector: 'app-gallery-inputs',
  imports: [
    AddressComponent,
    FormInputComponent,
    FormTextAreaInputComponent,
    FormTimeInputComponent,
    IonButton,
    JsonPipe,
    MapSampleComponent,
    ModalFormListInputComponent,
    SampleComponent,
    SelectDateButtonComponent,
    SelectDateRangeButtonComponent,
    SelectDateTimeButtonComponent,
  ],
  template: `
    <div class="columns">
      @for (state of states; track state.name) {
        <app-sample [name]="state.name">
          <div class="pieces">
            @for (field of state.fields; track field.formControlName) {
              <form-input
                badgeText="PRIMARY ID"
                [formGroup]="state.group"
                [field]="field"
                [createOptions]="createOptions"
                [showBadge]="state.name === 'Filled' && field.label === 'Name'"
              />
            }
            <output>{{ state.group.value | json }}</output>
          </div>
        </app-sample>
      }

      <app-sample name="Other fields">
        <div class="pieces">
          <form-time-input
            controlName="time"
            inputId="time"
            label="Due time"
            modalTitle="Select due time"
            [formGroup]="others"
          />
          <form-text-area-input
            [autoGrow]="true"
            controlName="story"
            inputId="story"
            label="Grows with its text"
            [formGroup]="others"
            [maxLength]="300"
            [rows]="2"
          />
          <modal-form-list-input
            [simplified]="true"
            controlName="supplier"
            inputId="simplified"
            label="Add supplier"
            modalTitle="Suppliers"
            simplifiedButtonIcon="assets/icon/mdi/support.svg"
            [formGroup]="others"
            [options]="options['suppliers']"
          />
          <modal-form-list-input inputId="none" label="Nothing to choose" modalTitle="Nothing" />
          <output>{{ others.value | json }}</output>
        </div>
      </app-sample>

      <app-sample name="Addresses">
        <div class="pieces">
          <app-address
            [useLabel]="true"
            label="Site address"
            hint="Type an address or pick a place"
            countryCode="NZ"
            [editedAddress]="address()?.address"
            (addressModified)="address.set($event)"
          />
          <app-address placeHolderString="Anywhere" />
          <app-address [readOnly]="true" editedAddress="4 Princes Street, Northcote Point, Auckland" />
          <app-address maxLengthError="An address has at most 200 characters" [editedAddress]="longAddress" />
          <output>{{ address() | json }}</output>
          <ion-button expand="block" (click)="openEmailInput($event)">Email form</ion-button>
          <output>{{ emails() | json }}</output>
        </div>
      </app-sample>

      <app-sample name="Map">
        <app-map-sample />
      </app-sample>

      <app-sample name="Dates">
        <div class="pieces">
          <app-select-date-button
            [restrictDateRangeMonthsPast]="24"
            [iso8601Date]="day()"
            [notCurrentDate]="!!day() && day() !== today"
            (dateChanged)="day.set($event)"
          />
          <app-select-date-button [isDisabled]="true" />
          <app-select-date-time-button
            [allowPastDates]="false"
            [iso8601DateTime]="moment()"
            (dateTimeChanged)="moment.set($event)"
          />
          <app-select-date-range-button
            [label]="range()?.label ?? 'Last 7 days'"
            [selectedRange]="range()?.range ?? 'last7'"
            (dateRangeChange)="range.set($event)"
          />
          <app-select-date-range-button [minimal]="true" />
          <output>{{ { day: day(), moment: moment(), range: range() } | json }}</output>
        </div>
      </app-sample>
    </div>
  `,
  styles: `
    .columns {
      columns: 340px;
      column-gap: 24px;
    }
    .pieces {
      display: grid;
      gap: 16px;
    }
    output {
      white-space: pre-wrap;
      overflow-wrap: anywhere;
      color: var(--app-muted);
      font: 0.75rem monospace;
    }
  `,
})
export default class GalleryInputs {
  private readonly popoverController = inject(PopoverController);

  protected readonly options = options;
  protected readonly createOptions = (name: string) => options[name];
  protected readonly states = [
    makeState('Empty'),
    makeState('Filled', filled),
    makeState('Wrong', { name: 'What?' }),
    makeState('Disabled', filled),
  ];
  protected readonly others = new FormGroup({
    time: new FormControl<number | null>(null),
    story: new FormControl(''),
    supplier: new FormControl<number | null>(null),
  });
  protected readonly longAddress = 'Harbour Road '.repeat(16);
  protected readonly today = dayjs().format('YYYY-MM-DD');

  protected readonly address = signal<AddressChange | null>(null);
  protected readonly emails = signal<string[]>([]);
  protected readonly day = signal<string | null>(null);
  protected readonly moment = signal(dayjs().add(1, 'day').hour(15).minute(54).format());
  protected readonly range = signal<DateRangeSelection | null>(null);

  constructor() {
    this.states[2].group.markAllAsTouched();
    this.states[3].group.disable();
    const appActions = inject(AppActions);
    appActions.setSelectedDate(this.today);
    appActions.setNetworkConnectionType('wifi', true, false, null);
  }

  protected async openEmailInput(event: Event): Promise<void> {
    const popover = await this.popoverController.create({
      component: EmailInputComponent,
      event,
      cssClass: 'EmailInputComponent',
    });
    await popover.present();
    const { data } = await popover.onDidDismiss<string[]>();
    if (data) this.emails.set(data);
  }
}

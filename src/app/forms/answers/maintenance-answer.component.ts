import { Component, computed, inject, signal } from '@angular/core';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import dayjs from 'dayjs';
import { CustomFieldActions } from '../../equipment/custom-field-actions';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { PinPadComponent } from '../../people/pin-pad.component';
import { PinModeEnum } from '../../people/staff-model';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { OwnWeekDirective } from '../../ui/own-week.directive';
import { findEquipment } from '../engine/display-values';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { EquipmentChoiceComponent } from './equipment-choice.component';
import { addDigit, deleteDigit } from './typed-number';

const SETUP_ERROR =
  'To track maintenance accurately, this question needs a new setting. Update it in the Admin Console (web browser).';

/** Takes the new reading, or the new date, of one field that an item of equipment has. */
@Component({
  selector: 'app-maintenance-answer',
  imports: [AnswerFrameComponent, EquipmentChoiceComponent, IonDatetime, OwnWeekDirective, PinPadComponent],
  template: `
    <app-answer-frame
      [hasExistingAnswer]="true"
      showNotes
      [disableSave]="!canSave()"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      @if (isSetUp) {
        <app-equipment-choice
          [equipment]="selectedEquipment()"
          [readOnly]="field.readOnly"
          (picked)="selectEquipment($event)"
        />
      }
      @if (message(); as message) {
        <p>{{ message }}</p>
      }
      @switch (isSetUp && matchingCustomField()?.type) {
        @case ('numeric') {
          <output>{{ reading() }} {{ typed() ? matchingCustomField()?.unit : '' }}</output>
          @if (!field.readOnly) {
            <app-pin-pad [pinMode]="pinMode" (numericDigit)="type($event)" (deleteDigit)="deleteDigit()" />
          }
        }
        @case ('date') {
          <p class="moment">{{ date().format('DD MMM YYYY') }}</p>
          <ion-datetime
            class="calendar"
            locale="en-GB"
            presentation="date"
            size="cover"
            [max]="maxYear"
            [readonly]="field.readOnly"
            [value]="date().format('YYYY-MM-DD')"
            (ionChange)="pick($event.detail.value)"
          />
        }
      }
    </app-answer-frame>
  `,
  styleUrls: ['./moment-answer.scss', './maintenance-answer.component.scss'],
})
export class MaintenanceAnswerComponent extends AnswerCommonComponent {
  private readonly customFieldActions = inject(CustomFieldActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly store = inject(AppStore);

  protected readonly maxYear = Configuration.DATE_PICKER_MAX_YEAR;
  protected readonly pinMode = PinModeEnum.numeric;
  private readonly customFieldId = parseInt(this.field.question.advancedSettings ?? '', 10);
  protected readonly isSetUp = !Number.isNaN(this.customFieldId);
  private readonly precision = Math.max(0, this.field.question.precision ?? 0);
  private readonly stored = this.field.fieldData as { selectedEquipment?: string; value?: number | null } | null;

  private readonly customFields = this.store.selectSignal(state => state.customFieldState.customFields);
  private readonly equipment = this.store.selectSignal(state => state.equipmentState.equipment);
  private readonly picked = signal<Equipment | null>(null);
  protected readonly selectedEquipment = computed(() => {
    const picked = this.picked();
    return picked ? (findEquipment(this.equipment(), picked.plantId) ?? picked) : this.findEquipment();
  });
  protected readonly matchingCustomField = computed(() =>
    this.selectedEquipment()?.customFields?.find(({ customFieldId }) => customFieldId === this.customFieldId),
  );

  /** The reading so far, with a point; empty until there is one. */
  protected readonly typed = signal(
    typeof this.stored?.value === 'number' ? this.stored.value.toFixed(this.precision) : '',
  );
  protected readonly reading = computed(() => this.write(Number(this.typed())));
  private readonly pickedDate = signal<dayjs.Dayjs | null>(null);
  // whoever is some time zones away reads the same day
  protected readonly date = computed(() => this.pickedDate() ?? dayjs(this.storedValue() ?? dayjs().hour(12)));

  protected readonly message = computed(() => this.describeLastValue());
  protected readonly canSave = computed(() => {
    const type = this.isSetUp && this.matchingCustomField()?.type;
    return type === 'date' || (type === 'numeric' && !!this.typed() && this.hasChanged());
  });

  constructor() {
    super();
    if (!this.isSetUp) return;
    const { organisationState } = this.store.getState();
    if (!this.customFields()) this.customFieldActions.loadCustomFields(Configuration.EQUIPMENT_PARENT_TYPE_ID);
    const selected = this.selectedEquipment();
    if (!this.equipment()) this.equipmentActions.loadEquipmentList(organisationState!.organisationId);
    // somebody may have recorded another value since the list was loaded
    else if (selected) this.equipmentActions.editEquipment(selected);
  }

  protected selectEquipment(equipment: Equipment): void {
    this.picked.set(equipment);
    this.equipmentActions.editEquipment(equipment);
    this.typed.set('');
    this.hasChanged.set(true);
  }

  protected type(digit: string): void {
    this.typed.update(text => addDigit(text, digit, this.precision));
    this.hasChanged.set(true);
  }

  protected deleteDigit(): void {
    this.typed.update(text => {
      const rest = deleteDigit(text, this.precision);
      return Number(rest) ? rest : '';
    });
    this.hasChanged.set(true);
  }

  protected pick(reported: unknown): void {
    const date = dayjs(reported as string);
    if (!reported || !date.isValid()) return;
    this.pickedDate.set(date.hour(12));
    this.hasChanged.set(true);
  }

  protected update(): void {
    const { type, unit } = this.matchingCustomField()!;
    this.save(type === 'date' ? this.date().valueOf() : Number(this.typed()), {
      answerText: String(this.selectedEquipment()!.plantId),
      unitSymbol: '',
      unitName: (type === 'numeric' && unit) || '',
    });
  }

  /** The item of the answer so far, or the one that the form was opened for. */
  private findEquipment(): Equipment | undefined {
    const { parentId, parentTypeId } = this.field;
    const isForEquipment = parentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID;
    const id = Number(this.stored?.selectedEquipment) || (isForEquipment && parentId);
    return findEquipment(this.equipment(), id || 0);
  }

  /** Only for the item that it was entered for. */
  private storedValue(): number | null | undefined {
    return this.picked() ? null : this.stored?.value;
  }

  private describeLastValue(): string {
    if (!this.isSetUp) return SETUP_ERROR;
    const equipment = this.selectedEquipment();
    if (!equipment) return '';
    const value = this.matchingCustomField();
    const label =
      this.customFields()?.find(({ customFieldId }) => customFieldId === this.customFieldId)?.label ??
      'the required field';
    if (!value) {
      return `Equipment ${equipment.name} is not configured with a field for ${label} values. Please select another equipment item or update the equipment record.`;
    }
    if (value.type === 'date') {
      return value.valueDate
        ? `The last recorded date for ${label} is ${dayjs(Number(value.valueDate)).format('D MMM YYYY')}. What is the new date?`
        : `${label} doesn’t have a recorded date. What is the new date?`;
    }
    if (value.type !== 'numeric') return SETUP_ERROR;
    const { unit, valueNumeric } = value;
    const reading =
      typeof valueNumeric === 'number' ? [this.write(valueNumeric), unit].filter(Boolean).join(' ') : 'N/A';
    return `The last recorded reading for ${label} is ${reading}. What is the current reading?`;
  }

  private write(value: number): string {
    const digits = { minimumFractionDigits: this.precision, maximumFractionDigits: this.precision };
    return value.toLocaleString(undefined, digits);
  }
}

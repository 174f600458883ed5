import { Component, computed, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import { type Choice, ChoiceListComponent } from './choice-list.component';
import { FormField } from './form-field';
import type { SelectOption } from './form-field-config';
import { ModalHeadComponent } from './modal-head.component';
import { NoRowsComponent } from './no-rows.component';

/** Picks one entry of a list that may be long, in a modal with a search. */
@Component({
  selector: 'modal-form-list-input',
  imports: [ChoiceListComponent, IonButton, IonIcon, IonModal, ModalHeadComponent, NoRowsComponent],
  templateUrl: './modal-form-list-input.component.html',
  styleUrls: ['./form-field.scss', './modal-form-list-input.component.scss'],
})
export class ModalFormListInputComponent extends FormField<SelectOption['value']> {
  /** Null until they are known. */
  readonly options = input<SelectOption[] | null>([]);
  readonly modalTitle = input('');
  /** A button in place of the field, and a card once something is chosen. */
  readonly simplified = input(false);
  readonly simplifiedButtonIcon = input('assets/icon/mdi/keyboard_arrow_down.svg');

  protected readonly isModalOpen = signal(false);
  protected readonly selectedItem = computed(() => {
    const value = this.value();
    return value ? this.options()?.find(option => option.value === value) : undefined;
  });
  protected readonly selectedIds = computed(() => (this.selectedItem() ? [this.selectedItem()!.value] : []));
  protected readonly choices = computed(() => this.options()?.map(describe) ?? null);

  protected update({ value }: SelectOption): void {
    this.enter(value);
    this.isModalOpen.set(false);
  }

  protected removeSelectedItem(): void {
    this.enter(null);
  }
}

const describe = (option: SelectOption): Choice<SelectOption> => ({
  id: option.value,
  name: option.label,
  details: option.secondValue ? [option.secondValue] : [],
  item: option,
});

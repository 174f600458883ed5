import { computed, Directive, input, signal } from '@angular/core';
import dayjs, { type Dayjs } from 'dayjs';
import { PopUpService } from '../services/pop-up-service';
import { Configuration } from '../store/configuration';
import { FormField } from './form-field';

/** What the date and the time input share: nobody types into the field, a sheet from below sets it. */
@Directive()
export abstract class MomentInput extends FormField<number | string> {
  readonly modalTitle = input('');

  protected abstract readonly kind: 'date' | 'time';
  protected abstract readonly pickerFormat: string;
  /** Null for what is no moment. */
  protected abstract read(value: number | string | null): Dayjs | null;
  protected abstract toControlValue(moment: Dayjs): number;

  protected readonly maxYear = Configuration.DATE_PICKER_MAX_YEAR;
  protected readonly preventSwipeDismiss = PopUpService.preventSwipeDismiss;
  protected readonly isModalOpen = signal(false);
  /** Where the open sheet's picker stands; the control learns of it on confirmation. */
  protected readonly pending = signal<Dayjs | null>(null);
  /** The field follows the picker. */
  protected readonly shown = computed(() => (this.isModalOpen() ? this.pending() : this.read(this.value())));
  /** Where the picker starts; from then on it goes its own way. */
  protected pickerStart?: string;

  protected openModal(start = this.read(this.control.value)): void {
    this.pending.set(start);
    this.pickerStart = start?.format(this.pickerFormat);
    this.isModalOpen.set(true);
  }

  protected handleChange(reported: unknown): void {
    const moment = dayjs(reported as string);
    if (reported && moment.isValid()) this.pending.set(moment);
  }

  protected confirmChange(): void {
    const chosen = this.pending();
    if (chosen) this.enter(this.toControlValue(chosen));
    this.closeModal();
  }

  protected clear(): void {
    this.enter(null);
  }

  /** Without a confirmation before it, the control keeps what it held. */
  protected closeModal(): void {
    this.isModalOpen.set(false);
  }
}

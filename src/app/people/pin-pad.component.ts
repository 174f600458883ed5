import { Component, computed, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { PinModeEnum } from './staff-model';

const MAX_PASSWORD_LENGTH = 4;

const instructions: Partial<Record<PinModeEnum, string[]>> = {
  [PinModeEnum.change]: ['enterPin'],
  [PinModeEnum.sitePinEntering]: ['forPrivacyReason'],
  [PinModeEnum.logIn]: ['forPrivacyReason', 'selectNameAndEnterPin'],
};

/**
 * The keys for a PIN of four digits. Compares it with the known one, or takes a new one twice, and shows dots only.
 * As a keyboard for numbers it keeps nothing.
 */
@Component({
  selector: 'app-pin-pad',
  imports: [IonIcon, TranslatePipe],
  templateUrl: './pin-pad.component.html',
  styleUrl: './pin-pad.component.scss',
  host: { '(document:keydown)': 'onKeyboard($event)', '[class.numeric]': 'isNumeric()' },
})
export class PinPadComponent {
  readonly pinMode = input.required<PinModeEnum>();
  /** The known PIN. */
  readonly passedPinCode = input<string | null>('');

  readonly pinConfirmed = output<string>();
  readonly cancelPinEntry = output();
  readonly numericDigit = output<string>();
  readonly deleteDigit = output<string>();

  private readonly enteredPinCode = signal('');
  private readonly confirmedPinCode = signal('');
  protected readonly confirmingPin = signal(false);
  protected readonly pinIsIncorrect = signal(false);

  protected readonly digits = [...'1234567890'];
  protected readonly dots = Array.from({ length: MAX_PASSWORD_LENGTH }, (_, index) => index + 1);
  protected readonly isNumeric = computed(() => this.pinMode() === PinModeEnum.numeric);
  protected readonly subTitles = computed(() => {
    if (this.pinMode() !== PinModeEnum.setUp) return instructions[this.pinMode()] ?? [];
    return [this.confirmingPin() ? 'enterPinAgain' : 'enterNewPin'];
  });
  protected readonly length = computed(() => this.currentEntry()().length);
  protected readonly getCancelLabel = computed(() => (this.length() ? 'Delete' : 'Cancel'));
  private readonly currentEntry = computed(() => (this.confirmingPin() ? this.confirmedPinCode : this.enteredPinCode));

  protected onKeyInEvent(digit: string): void {
    this.pinIsIncorrect.set(false);
    if (this.isNumeric()) {
      this.numericDigit.emit(digit);
      return;
    }
    this.currentEntry().update(entry => (entry.length < MAX_PASSWORD_LENGTH ? entry + digit : entry));
    if (this.length() < MAX_PASSWORD_LENGTH) return;
    if (this.pinMode() !== PinModeEnum.setUp) this.checkPin(this.passedPinCode());
    else if (this.confirmingPin()) this.checkPin(this.enteredPinCode());
    else this.confirmingPin.set(true);
  }

  protected cancelOrDeletePin(): void {
    this.pinIsIncorrect.set(false);
    if (this.isNumeric()) this.deleteDigit.emit('');
    else if (this.length()) this.currentEntry().update(entry => entry.slice(0, -1));
    else if (this.confirmingPin()) this.confirmingPin.set(false);
    else this.cancelPinEntry.emit();
  }

  /** Whoever hosts the pad for numbers listens to the keyboard itself. */
  protected onKeyboard({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
    if (this.isNumeric() || ctrlKey || altKey || metaKey) return;
    if (/^\d$/.test(key)) this.onKeyInEvent(key);
    // held down, it empties the entry but does not close the page
    else if (key === 'Backspace' && this.enteredPinCode()) this.cancelOrDeletePin();
  }

  private checkPin(expected: string | null): void {
    const entry = this.currentEntry();
    if (entry() === expected) {
      this.pinConfirmed.emit(expected);
    } else {
      this.pinIsIncorrect.set(true);
      entry.set('');
    }
  }
}

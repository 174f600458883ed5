import {
  afterNextRender,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import intlTelInput, { type Iso2, type Iti } from 'intl-tel-input';
import { DEFAULT_COUNTRY_CODE } from '../store/configuration';

/** Takes a phone number of any country. */
@Component({
  selector: 'app-phone-number-input',
  template: `
    <input
      #field
      type="tel"
      id="phone-number"
      name="phone-number"
      enterkeyhint="done"
      [attr.aria-label]="label()"
      [disabled]="readOnly()"
      (input)="read()"
      (countrychange)="read()"
      (blur)="isTouched.set(true)"
    />
    @if (isTouched() && isWrong()) {
      <p role="alert">Please enter a valid phone number</p>
    }
  `,
  styleUrl: './phone-number-input.component.scss',
  // the library's own elements are styled too
  encapsulation: ViewEncapsulation.None,
})
export class PhoneNumberInputComponent {
  readonly label = input.required<string>();
  /** The number so far. */
  readonly value = input<string | null>(null);
  /** Two letters: where a number without a country belongs. */
  readonly country = input<string>();
  readonly readOnly = input(false);
  /** In its international form; empty while it is no whole number. */
  readonly numberChange = output<string>();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private phone?: Iti;

  protected readonly isWrong = signal(false);
  protected readonly isTouched = signal(false);

  constructor() {
    afterNextRender(() => this.start());
    inject(DestroyRef).onDestroy(() => this.phone?.destroy());
  }

  private async start(): Promise<void> {
    const field = this.field().nativeElement;
    this.phone = intlTelInput(field, {
      initialCountry: (this.country() || DEFAULT_COUNTRY_CODE).toLowerCase() as Iso2,
      countryOrder: ['nz', 'au', 'gb'],
      separateDialCode: false,
      fullscreenParent: field.closest('ion-modal'),
      loadUtils: () => import('intl-tel-input/utils'),
    });
    this.phone.setNumber(this.value() ?? '');
    await this.phone.promise;
    this.read();
  }

  /** On a slow line, the rules of the countries arrive after the first digits. */
  protected read(): void {
    if (!intlTelInput.utils) return;
    const isNumber = !!this.phone?.isValidNumberPrecise();
    this.isWrong.set(!isNumber && !!this.field().nativeElement.value);
    this.numberChange.emit(isNumber ? this.phone!.getNumber() : '');
  }
}

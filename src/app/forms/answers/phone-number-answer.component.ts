import {
  afterNextRender,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  signal,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import intlTelInput, { type Iso2, type Iti } from 'intl-tel-input';
import { AppStore } from '../../store/app-store';
import { DEFAULT_COUNTRY_CODE } from '../../store/configuration';
import { AnswerCommonComponent } from './answer-common.component';
import { CommonAnswerFooterComponent } from './common-answer-footer.component';
import { CommonAnswerHeaderComponent } from './common-answer-header.component';

/** Takes a phone number of any country, in its international form. */
@Component({
  selector: 'app-phone-number-answer',
  imports: [CommonAnswerFooterComponent, CommonAnswerHeaderComponent, IonContent],
  template: `
    <app-common-answer-header [questionText]="fieldName()" (closeQuestion)="dismiss()" />
    <ion-content #content>
      <form novalidate (submit)="$event.preventDefault(); isValid() && update()">
        <input
          #field
          type="tel"
          id="phone-number"
          name="phone-number"
          enterkeyhint="done"
          [attr.aria-label]="fieldName()"
          (input)="check()"
          (countrychange)="check()"
          (blur)="isTouched.set(true)"
        />
        @if (isTouched() && !isValid()) {
          <p role="alert">Please enter a valid phone number</p>
        }
      </form>
    </ion-content>
    <app-common-answer-footer [disableSave]="!isValid()" (saveChanges)="update()" />
  `,
  styleUrl: './phone-number-answer.component.scss',
  // the library's own elements are styled too
  encapsulation: ViewEncapsulation.None,
})
export class PhoneNumberAnswerComponent extends AnswerCommonComponent {
  private readonly store = inject(AppStore);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private phone?: Iti;

  protected readonly isValid = signal(false);
  protected readonly isTouched = signal(false);

  constructor() {
    super();
    afterNextRender(() => this.start());
    inject(DestroyRef).onDestroy(() => this.phone?.destroy());
  }

  private async start(): Promise<void> {
    const { organisationState } = this.store.getState();
    const input = this.field().nativeElement;
    this.phone = intlTelInput(input, {
      initialCountry: (organisationState?.countryCode ?? DEFAULT_COUNTRY_CODE).toLowerCase() as Iso2,
      countryOrder: ['nz', 'au', 'gb'],
      separateDialCode: true,
      fullscreenParent: input.closest('ion-modal'),
      loadUtils: () => import('intl-tel-input/utils'),
    });
    await this.phone.promise;
    this.phone.setNumber(this.fieldData() ?? '');
    this.check();
  }

  protected check(): void {
    this.isValid.set(!!this.phone?.isValidNumberPrecise());
  }

  protected update(): void {
    this.save(this.phone!.getNumber());
  }
}

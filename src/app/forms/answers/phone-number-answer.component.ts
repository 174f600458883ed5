import { Component, inject, signal } from '@angular/core';
import { AppStore } from '../../store/app-store';
import { PhoneNumberInputComponent } from '../../ui/phone-number-input.component';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

@Component({
  selector: 'app-phone-number-answer',
  imports: [AnswerFrameComponent, PhoneNumberInputComponent],
  template: `
    <app-answer-frame
      [disableSave]="!phoneNumber()"
      [hasExistingAnswer]="!!field.fieldData"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <!-- the field also reports an input when it has written the number so far -->
      <form
        novalidate
        (input)="$event.isTrusted && hasChanged.set(true)"
        (submit)="$event.preventDefault(); phoneNumber() && update()"
      >
        <app-phone-number-input
          [label]="field.questionText"
          [value]="fieldData"
          [country]="countryCode"
          [readOnly]="field.readOnly"
          (numberChange)="phoneNumber.set($event)"
        />
        <!-- Enter sends no form of several fields without one, and the list of countries has a field too -->
        <button type="submit" hidden></button>
      </form>
    </app-answer-frame>
  `,
})
export class PhoneNumberAnswerComponent extends AnswerCommonComponent {
  protected readonly countryCode = inject(AppStore).getState().organisationState?.countryCode;
  protected readonly fieldData = this.field.fieldData as string | null;
  protected readonly phoneNumber = signal('');

  protected update(): void {
    this.save(this.phoneNumber());
  }
}

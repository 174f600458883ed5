import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { AppStore } from '../../store/app-store';
import { PhoneNumberInputComponent } from '../../ui/phone-number-input.component';
import { AnswerCommonComponent } from './answer-common.component';
import { CommonAnswerFooterComponent } from './common-answer-footer.component';
import { CommonAnswerHeaderComponent } from './common-answer-header.component';

@Component({
  selector: 'app-phone-number-answer',
  imports: [CommonAnswerFooterComponent, CommonAnswerHeaderComponent, IonContent, PhoneNumberInputComponent],
  template: `
    <app-common-answer-header [questionText]="fieldName()" (closeQuestion)="dismiss()" />
    <ion-content>
      <form novalidate (submit)="$event.preventDefault(); phoneNumber() && save(phoneNumber())">
        <app-phone-number-input
          [label]="fieldName()"
          [value]="fieldData()"
          [country]="countryCode"
          (numberChange)="phoneNumber.set($event)"
        />
      </form>
    </ion-content>
    <app-common-answer-footer [disableSave]="!phoneNumber()" (saveChanges)="save(phoneNumber())" />
  `,
  styleUrl: './answer-field.scss',
})
export class PhoneNumberAnswerComponent extends AnswerCommonComponent {
  protected readonly countryCode = inject(AppStore).getState().organisationState?.countryCode;
  protected readonly phoneNumber = signal('');
}

import { Component, inject, signal } from '@angular/core';
import { AppStore } from '../../store/app-store';
import { AddressComponent } from '../../ui/address.component';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes an address, with suggestions from the organisation's country. */
@Component({
  selector: 'app-address-answer',
  imports: [AddressComponent, AnswerFrameComponent],
  template: `
    <app-answer-frame
      [disableSave]="false"
      [hasExistingAnswer]="!!address()"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <app-address
        [editedAddress]="address()"
        [countryCode]="countryCode"
        [readOnly]="field.readOnly"
        (addressModified)="address.set($event.address); hasChanged.set(true)"
      />
    </app-answer-frame>
  `,
})
export class AddressAnswerComponent extends AnswerCommonComponent {
  protected readonly countryCode = inject(AppStore).getState().organisationState?.countryCode;
  protected readonly address = signal(String(this.field.fieldData ?? ''));

  protected update(): void {
    this.save(this.address());
  }
}

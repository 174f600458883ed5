import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { CommonAnswerFooterComponent } from './common-answer-footer.component';
import { CommonAnswerHeaderComponent } from './common-answer-header.component';
import { TextAnswerComponent } from './text-answer.component';

/** Takes a text of several lines. */
@Component({
  selector: 'app-multiline-answer',
  imports: [CommonAnswerFooterComponent, CommonAnswerHeaderComponent, IonContent],
  template: `
    <app-common-answer-header [questionText]="fieldName()" (closeQuestion)="dismiss()" />
    <ion-content>
      <form novalidate>
        <div class="box">
          <textarea
            #field
            rows="6"
            autocapitalize="on"
            [attr.maxlength]="maxLength"
            [attr.aria-label]="fieldName()"
            [value]="text()"
            (input)="enter(field.value)"
          ></textarea>
        </div>
        @if (text().length >= maxLength) {
          <p class="error">There is max limit of {{ maxLength }} characters</p>
        } @else {
          <p class="count">{{ text().length }} / {{ maxLength }}</p>
        }
      </form>
    </ion-content>
    <app-common-answer-footer [disableSave]="!isValid() || !hasChanged()" (saveChanges)="update()" />
  `,
  styleUrls: ['../../ui/form-field.scss', './answer-field.scss'],
  styles: `
    textarea {
      field-sizing: content;
      min-height: calc(6lh + 24px);
      resize: none;
    }
    .count {
      margin: 6px 0 0;
      color: var(--app-muted);
      font-size: 0.875rem;
      text-align: end;
    }
  `,
})
export class MultilineAnswerComponent extends TextAnswerComponent {
  protected override readonly maxLength = 2000;

  protected override update(): void {
    this.save(this.text().trim());
  }
}

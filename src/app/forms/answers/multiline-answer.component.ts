import { Component } from '@angular/core';
import { AnswerFrameComponent } from './answer-frame.component';
import { TextAnswerComponent } from './text-answer.component';

/** Takes a text of several lines. */
@Component({
  selector: 'app-multiline-answer',
  imports: [AnswerFrameComponent],
  template: `
    <app-answer-frame
      [disableSave]="!isValid() || !hasChanged()"
      [hasExistingAnswer]="!!text()"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <form novalidate>
        <div class="box">
          <textarea
            #control
            rows="6"
            autocapitalize="on"
            [attr.maxlength]="maxLength"
            [attr.aria-label]="field.questionText"
            [placeholder]="placeholder"
            [disabled]="field.readOnly"
            [value]="text()"
            (input)="enter(control.value)"
          ></textarea>
        </div>
        @if (maxLength && text().length >= maxLength) {
          <p class="error">There is max limit of {{ maxLength }} characters</p>
        } @else if (maxLength) {
          <p class="count">{{ text().length }} / {{ maxLength }}</p>
        }
      </form>
    </app-answer-frame>
  `,
  styleUrl: '../../ui/form-field.scss',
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
  protected override readonly maxLength = this.field.multiLineTextMaxLength ?? null;

  override hasNew(): boolean {
    return super.hasNew() || this.text() !== String(this.field.fieldData ?? '');
  }

  protected override update(): void {
    this.save(this.text().trim());
  }
}

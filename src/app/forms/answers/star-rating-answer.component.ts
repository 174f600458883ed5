import { Component, signal } from '@angular/core';
import { StarsComponent } from '../inline/stars.component';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes one to five stars. */
@Component({
  selector: 'app-star-rating-answer',
  imports: [AnswerFrameComponent, StarsComponent],
  template: `
    <app-answer-frame
      [disableSave]="!hasChanged()"
      [hasExistingAnswer]="!!field.fieldData"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <app-stars
        [rating]="rating()"
        [label]="field.questionText"
        [disabled]="field.readOnly"
        (rated)="rating.set($event); hasChanged.set(true)"
      />
    </app-answer-frame>
  `,
  styles: `
    app-stars {
      width: 100%;
      max-width: 420px;
      margin: 24px auto;
      font-size: min(4.5rem, 18vw);
    }
  `,
})
export class StarRatingAnswerComponent extends AnswerCommonComponent {
  protected readonly rating = signal(Number(this.field.fieldData) || null);

  protected update(): void {
    this.save(this.rating() ?? '');
  }
}

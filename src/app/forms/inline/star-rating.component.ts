import { Component } from '@angular/core';
import { CardFrameComponent } from './card-frame.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';
import { StarsComponent } from './stars.component';

/** Takes one to five stars. */
@Component({
  selector: 'app-star-rating-component',
  imports: [CardFrameComponent, CommonInlineFooterComponent, GivenAnswerComponent, StarsComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()" [answered]="!!questionAndAnswer().answer">
      @if (enableInlineAnswers()) {
        <app-stars
          [rating]="number()"
          [label]="questionAndAnswer().questionText"
          (rated)="emitAnswer({ value: $event, attachments: [] })"
          (click)="$event.stopPropagation()"
        />
        <app-common-inline-footer
          [answer]="questionAndAnswer().answer"
          [formTypeId]="formTypeId()"
          (changed)="follow($event)"
        />
      } @else {
        <app-given-answer [row]="questionAndAnswer()" />
      }
    </app-card-frame>
  `,
  styles: `
    app-stars {
      width: max(100% - 138px, min(100%, 10rem));
      max-width: max(220px, 10rem);
      margin-inline-start: -4px;
      font-size: 2.125rem;
    }
  `,
})
export class StarRatingComponent extends InlineCard {}

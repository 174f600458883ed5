import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { CardFrameComponent } from './card-frame.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';

/** Takes one to five stars. */
@Component({
  selector: 'app-star-rating-component',
  imports: [CardFrameComponent, CommonInlineFooterComponent, GivenAnswerComponent, IonIcon],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()" [answered]="!!questionAndAnswer().answer">
      @if (enableInlineAnswers()) {
        <div class="stars" role="radiogroup" [attr.aria-label]="questionAndAnswer().questionText">
          @for (stars of [1, 2, 3, 4, 5]; track stars) {
            <button
              type="button"
              role="radio"
              [attr.aria-label]="stars"
              [attr.aria-checked]="stars === number()"
              (click)="emitAnswer({ value: stars, attachments: [] }, $event)"
            >
              <ion-icon
                [src]="'assets/icon/mdi/star' + (stars <= (number() ?? 0) ? '-fill' : '') + '.svg'"
                aria-hidden="true"
              />
            </button>
          }
        </div>
        <app-common-inline-footer
          [answer]="questionAndAnswer().answer"
          [formTypeId]="formTypeId()"
          (changed)="emitAnswer({ value: number(), ...$event })"
        />
      } @else {
        <app-given-answer [row]="questionAndAnswer()" />
      }
    </app-card-frame>
  `,
  styles: `
    .stars {
      display: flex;
      width: max(100% - 138px, min(100%, 10rem));
      max-width: max(220px, 10rem);
      margin-inline-start: -4px;
      color: light-dark(#d98300, #f4c542);
    }
    button {
      display: grid;
      flex: 1;
      height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font-size: 2.125rem;
      place-items: center;
    }
  `,
})
export class StarRatingComponent extends InlineCard {}

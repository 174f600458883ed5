import { Component, computed } from '@angular/core';
import dayjs from 'dayjs';
import { CardFrameComponent } from './card-frame.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';

/** Names the completed form that an answer links to. */
@Component({
  selector: 'app-link-to-completed-form',
  imports: [CardFrameComponent, GivenAnswerComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()" [answered]="!!questionAndAnswer().answer">
      @if (linked(); as form) {
        <p>
          <b>{{ form.name }}</b> Answered: {{ form.date }}
          @if (form.editor) {
            <br />Last Modified: {{ form.editor }}
          }
        </p>
      } @else {
        <app-given-answer [row]="questionAndAnswer()" />
      }
    </app-card-frame>
  `,
  styles: `
    p {
      flex: 1;
      margin: 0;
      color: var(--app-muted);
      font-size: 0.8125rem;
      line-height: 1rem;
    }
    b {
      display: block;
      overflow: hidden;
      color: var(--ion-text-color);
      font-size: 1rem;
      font-weight: 600;
      line-height: 1.25rem;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class LinkToCompletedFormComponent extends InlineCard {
  protected readonly linked = computed(() => {
    const display = this.questionAndAnswer().answer?.displayValue;
    if (!Array.isArray(display) || !display[0]) return null;
    const [name, , date, editor] = display;
    return { name, date: dayjs(Number(date)).format('DD/MM/YYYY'), editor };
  });
}

import { Component } from '@angular/core';
import { CardFrameComponent } from './card-frame.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';
import { TickBoxComponent } from './tick-box.component';

/** Takes a tick. */
@Component({
  selector: 'app-checkbox',
  imports: [CardFrameComponent, CommonInlineFooterComponent, GivenAnswerComponent, TickBoxComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()" [answered]="!!questionAndAnswer().answer">
      @if (enableInlineAnswers()) {
        <app-tick-box
          [isTicked]="questionAndAnswer().answer?.displayValue === true"
          [text]="questionAndAnswer().prompt ?? ''"
          [label]="questionAndAnswer().questionText"
          (toggled)="emitAnswer({ value: Number(number()) >= 1 ? 0 : 1, attachments: [] }, $event)"
        />
        <app-common-inline-footer
          [answer]="questionAndAnswer().answer"
          [formTypeId]="formTypeId()"
          (changed)="follow($event)"
        />
      } @else {
        <app-given-answer [row]="questionAndAnswer()" [showsText]="false">Yes</app-given-answer>
      }
    </app-card-frame>
  `,
})
export class CheckboxComponent extends InlineCard {
  protected readonly Number = Number;
}

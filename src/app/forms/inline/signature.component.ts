import { Component } from '@angular/core';
import { CardFrameComponent } from './card-frame.component';
import { EmptyAnswerComponent } from './empty-answer.component';
import { InlineCard } from './inline-card';

/** Shows that somebody has signed, with a small picture of it. */
@Component({
  selector: 'app-signature',
  imports: [CardFrameComponent, EmptyAnswerComponent],
  template: `
    <app-card-frame
      [row]="questionAndAnswer()"
      [active]="active()"
      [answered]="!!questionAndAnswer().answer?.signature"
    >
      @if (questionAndAnswer().answer?.signature; as signature) {
        <span>Signed</span>
        <img alt="" [src]="signature" />
      } @else {
        <app-empty-answer [row]="questionAndAnswer()" />
      }
    </app-card-frame>
  `,
  styles: `
    img {
      max-width: 50%;
      height: 44px;
      margin-inline: 12px auto;
      object-fit: contain;
    }
    :host-context(body.dark) img {
      filter: invert(1);
    }
  `,
})
export class SignatureComponent extends InlineCard {}

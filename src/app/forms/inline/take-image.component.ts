import { Component, inject } from '@angular/core';
import { RowIconComponent } from '../../ui/row-icon.component';
import { AddPhotos } from '../answers/add-photos';
import { CardFrameComponent } from './card-frame.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';

/** Takes photos. */
@Component({
  selector: 'app-take-image',
  imports: [CardFrameComponent, CommonInlineFooterComponent, GivenAnswerComponent, RowIconComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()">
      <app-given-answer [row]="questionAndAnswer()" />
      @if (enableInlineAnswers()) {
        <button type="button" class="outlined" aria-label="Add photos" (click)="addPhotos($event)">
          <row-icon name="add_a_photo" />
        </button>
        @if (questionAndAnswer().answer?.attachments?.length; as count) {
          <span class="count">{{ count }}</span>
        }
        <app-common-inline-footer
          disablePicture
          [answer]="questionAndAnswer().answer"
          [formTypeId]="formTypeId()"
          (changed)="follow($event)"
        />
      }
    </app-card-frame>
  `,
  styleUrl: './outlined-button.scss',
  styles: `
    .count {
      flex: none;
      min-width: 1.5rem;
      border-radius: 0.75rem;
      background: var(--ion-color-primary);
      color: var(--ion-color-primary-contrast);
      font-size: 0.8125rem;
      font-weight: 700;
      line-height: 1.5rem;
      text-align: center;
    }
  `,
})
export class TakeImageComponent extends InlineCard {
  private readonly photos = inject(AddPhotos);

  protected async addPhotos(tap: Event): Promise<void> {
    tap.stopPropagation();
    // the card may show another question by the time the photos are there
    const announce = this.announcer();
    const attachments = await this.photos.choose();
    if (attachments.length) announce({ value: this.text(), attachments });
  }
}

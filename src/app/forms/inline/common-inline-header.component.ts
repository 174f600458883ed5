import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Answer } from '../engine/form';

/** The question, with marks for what hangs on its answer. */
@Component({
  selector: 'app-common-inline-header',
  imports: [IonIcon],
  template: `
    @if (questionText()) {
      <h3>
        <button type="button">
          {{ questionText() }}
          @if (isMandatory()) {
            <i aria-label="mandatory">*</i>
          }
        </button>
      </h3>
    }
    @if (hasNote()) {
      <ion-icon class="note" src="assets/icon/mdi/sticky_note_2.svg" role="img" aria-label="Has a note" />
    }
    @if (hasAction()) {
      <ion-icon class="task" src="assets/icon/mdi/assignment_late.svg" role="img" aria-label="Has a task" />
    }
    @if (answer()?.attachments?.length) {
      <ion-icon src="assets/icon/mdi/image.svg" role="img" aria-label="Has photos" />
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 6px;
      padding-inline-end: 12px;
      color: var(--app-muted);
    }
    h3 {
      display: -webkit-box;
      flex: 1;
      overflow: hidden;
      margin: 0;
      color: var(--question-colour, var(--ion-text-color));
      font-size: 1rem;
      font-weight: 600;
      letter-spacing: -0.005em;
      line-height: 1.25;
      text-wrap: pretty;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;

      /* of the button, which it would cut off */
      &:has(:focus-visible) {
        outline: 2px solid var(--ion-color-primary);
        outline-offset: 2px;
      }
    }
    /* what a tap on the card does, for the keyboard */
    button {
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      letter-spacing: inherit;
      text-align: start;
      outline: none;
    }
    i {
      color: var(--app-mandatory);
      font-style: normal;
    }
    ion-icon {
      flex: none;
      font-size: 1.25rem;
    }
    .note {
      color: var(--app-note);
    }
    .task {
      color: var(--app-action);
    }
  `,
})
export class CommonInlineHeaderComponent {
  readonly questionText = input<string | null>('');
  readonly isMandatory = input(false);
  readonly answer = input<Answer | null>();

  protected readonly hasNote = computed(() => !!this.answer()?.notes);
  protected readonly hasAction = computed(() => {
    const answer = this.answer();
    return !!answer?.bulletins?.length || !!answer?.createBulletin;
  });
}

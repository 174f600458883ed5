import { Component, computed, input } from '@angular/core';
import { RowIconComponent } from '../../ui/row-icon.component';
import type { Answer } from '../engine/form';

/** The question, with marks for what hangs on its answer. */
@Component({
  selector: 'app-common-inline-header',
  imports: [RowIconComponent],
  template: `
    @if (questionText()) {
      <h3>
        <button type="button">
          <span>
            {{ questionText() }}
            @if (isMandatory()) {
              <i aria-label="mandatory">*</i>
            }
          </span>
        </button>
      </h3>
    }
    @if (hasNote()) {
      <row-icon class="note" name="sticky_note_2" role="img" aria-hidden="false" aria-label="Has a note" />
    }
    @if (hasAction()) {
      <row-icon class="task" name="assignment_late" role="img" aria-hidden="false" aria-label="Has a task" />
    }
    @if (answer()?.attachments?.length) {
      <row-icon name="image" role="img" aria-hidden="false" aria-label="Has photos" />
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
      flex: 1;
      min-width: 0;
      margin: 0;
      color: var(--question-colour, var(--ion-text-color));
      font-size: 1rem;
      font-weight: 600;
      letter-spacing: -0.005em;
      line-height: 1.25;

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
    /* in the button: from outside, its lines count as one */
    span {
      display: -webkit-box;
      overflow: hidden;
      overflow-wrap: anywhere;
      text-wrap: pretty;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    i {
      color: var(--app-mandatory);
      font-style: normal;
    }
    row-icon {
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

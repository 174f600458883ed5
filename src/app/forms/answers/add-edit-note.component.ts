/*
 * Draws a text field for a note, with a heading, a counter and optional buttons for saved texts
 * and a corrective action. It keeps no text of its own: typing and choosing a saved text both emit
 * the new note, and the parent passes it back through the input. The corrective action works the
 * same way, as the button only asks the parent to open it and shows the message of the action it
 * is given. The many inputs switch these parts on or off.
 */
import { Component, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Modals } from '../../services/modals';
import type { BulletinCreation } from '../engine/form';

/** A field for a note, which may be filled with a saved text, with room for a corrective action below. */
@Component({
  selector: 'app-add-edit-note',
  imports: [IonButton, IonIcon],
  template: `
    @if (title()) {
      <div class="heading">
        <label [for]="inputId()" [class.required]="required()">{{ title() }}</label>
        @if (showCounter()) {
          <span class="count">{{ notes()?.length ?? 0 }}/{{ maxLength() }}</span>
        }
      </div>
    }
    <div class="box">
      <textarea
        #field
        autocapitalize="sentences"
        [id]="inputId()"
        [class.grows]="autoGrow()"
        [rows]="displayRows()"
        [style.--rows]="displayRows()"
        [attr.maxlength]="maxLength()"
        [attr.aria-label]="title() ? null : placeholder()"
        [placeholder]="placeholder()"
        [value]="notes() ?? ''"
        (input)="notesUpdated.emit(field.value)"
      ></textarea>
    </div>
    @if (allowSnippets()) {
      <ion-button expand="block" fill="outline" (click)="openSnippets()">
        <ion-icon slot="start" src="assets/icon/mdi/text_snippet.svg" aria-hidden="true" />
        Add saved text
      </ion-button>
    }
    @if (allowActionToBeAdded()) {
      <ion-button expand="block" fill="outline" (click)="presentActionModal.emit()">
        <ion-icon slot="start" src="assets/icon/mdi/task.svg" aria-hidden="true" />
        <span class="message">{{ bulletinCreation()?.message || 'Add a Corrective Action' }}</span>
        <ion-icon slot="end" src="assets/icon/mdi/open_in_new.svg" aria-hidden="true" />
      </ion-button>
    }
  `,
  styleUrl: '../../ui/form-field.scss',
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 12px;
    }
    .count {
      color: var(--app-muted);
      font-size: 0.8125rem;
      font-variant-numeric: tabular-nums;
    }
    textarea {
      resize: none;
      line-height: 1.4;
    }
    .grows {
      field-sizing: content;
      min-height: calc(var(--rows) * 1lh + 24px);
    }
    ion-button {
      margin: 0;
    }
    .message {
      flex: 1;
      overflow: hidden;
      text-align: start;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class AddEditNoteComponent {
  private readonly modals = inject(Modals);

  /**
   * A blank title removes the whole heading, including the counter, and the placeholder then
   * serves as the field's accessible name.
   */
  readonly title = input('Add Note (Reason)');
  readonly placeholder = input('Enter your reason');
  /**
   * Null and undefined both show as a blank field and count as 0 characters.
   */
  readonly notes = input<string | null>();
  /**
   * Ties the label to the field, so two notes on one page need different ids; with the default on
   * both, a label would focus the wrong field.
   */
  readonly inputId = input('notes-input');
  readonly allowSnippets = input(true);
  /**
   * Off unless the parent asks for it, because the button does nothing but emit
   * presentActionModal, and a parent has to listen.
   */
  readonly allowActionToBeAdded = input(false);
  /** The action prepared so far. */
  readonly bulletinCreation = input<BulletinCreation | null>();
  /** Leaves only the saved texts that are meant for this type of form. */
  readonly formTypeId = input<number | null>();
  /**
   * Only styles the label. Whether a note has been given is for the parent to check before it
   * saves.
   */
  readonly required = input(false);
  /**
   * Sets the rows of the field and also the CSS variable that keeps a growing field from getting
   * smaller. With 3 that is at least three lines plus 24px.
   */
  readonly displayRows = input(3);
  /**
   * Growing relies on the CSS property field-sizing; a browser without it shows a field of
   * displayRows lines that scrolls.
   */
  readonly autoGrow = input(true);
  /**
   * Limits typing and is also the second number of the counter, so a note of 12 characters shows
   * "12/1500".
   */
  readonly maxLength = input(1500);
  readonly showCounter = input(true);
  /**
   * Carries the whole text each time, not just the part that changed.
   */
  readonly notesUpdated = output<string>();
  readonly presentActionModal = output();

  protected async openSnippets(): Promise<void> {
    const load = async () => (await import('../../ui/item-select-list.component')).ItemSelectListComponent;
    // The filter expects undefined when there is no form type, so null is turned into it.
    const props = { type: 'snippetResources', filterType1: this.formTypeId() ?? undefined };
    const { data } = await this.modals.open<string>('Saved texts', load, props);
    // Closing the list without a choice leaves the note alone. A choice emits the saved text by
    // itself, without the words already in the field.
    if (data) this.notesUpdated.emit(data);
  }
}

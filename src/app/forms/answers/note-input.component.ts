import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AppActions } from '../../store/app-actions';
import { TaskEditors } from '../../tasks/task-editors';
import { ModalHeadComponent } from '../../ui/modal-head.component';
import { UnsavedChanges } from '../../ui/unsaved-changes';
import type { BulletinCreation } from '../engine/form';
import { NOTE_STAMP } from '../engine/form-merge';
import { AddEditNoteComponent } from './add-edit-note.component';
import { UNSAVED_ACTION } from './unsaved-action';

export interface NoteEdit {
  notes: string;
  bulletinCreation: BulletinCreation | null;
}

/** A page over the current one for a note; it closes with a `NoteEdit`, or with nothing. */
@Component({
  selector: 'app-note-input',
  imports: [AddEditNoteComponent, IonButton, IonContent, IonFooter, IonToolbar, ModalHeadComponent],
  template: `
    <app-modal-head [heading]="pageTitle()" (closed)="dismiss()" />
    <ion-content>
      <app-add-edit-note
        placeholder="Please record any notes or actions you have taken"
        [title]="title()"
        [notes]="updatedNote()"
        [formTypeId]="formTypeId()"
        [allowSnippets]="allowSnippets()"
        [displayRows]="displayRows()"
        [autoGrow]="autoGrow()"
        [maxLength]="maxLength()"
        [showCounter]="showCounter()"
        [allowActionToBeAdded]="showAddActionButton()"
        [bulletinCreation]="bulletinCreation()"
        (notesUpdated)="updateNotes($event)"
        (presentActionModal)="presentActionModal()"
      />
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <div class="actions">
          <ion-button fill="outline" (click)="dismiss()">Cancel</ion-button>
          <ion-button [disabled]="!canSave()" (click)="update()">Save</ion-button>
        </div>
      </ion-toolbar>
    </ion-footer>
  `,
  styleUrl: './answer-field.scss',
})
export class NoteInputComponent {
  private readonly appActions = inject(AppActions);
  private readonly ownModal = inject(IonModalToken);
  private readonly taskEditors = inject(TaskEditors);
  private readonly unsavedChanges = inject(UnsavedChanges);

  readonly pageTitle = input('Notes');
  readonly title = input('Notes');
  readonly existingNotes = input<string | null>();
  readonly formTypeId = input<number | null>();
  readonly allowSnippets = input(true);
  readonly showAddActionButton = input(false);
  /** One was added before, and waits for the next save. */
  readonly hasUnsavedBulletin = input(false);
  /** An answer keeps its note: one that was emptied would be there again. */
  readonly isOnAnswer = input(false);
  readonly displayRows = input(3);
  readonly autoGrow = input(true);
  readonly maxLength = input(1500);
  readonly showCounter = input(true);

  protected readonly updatedNote = linkedSignal(() => (this.existingNotes() ?? '').replace(NOTE_STAMP, ''));
  protected readonly changesMade = signal(false);
  protected readonly bulletinCreation = signal<BulletinCreation | null>(null);
  protected readonly canSave = computed(
    () => this.changesMade() && (!this.isOnAnswer() || !!this.updatedNote().trim()),
  );

  constructor() {
    const question = 'You have unsaved changes. Are you sure you want to close?';
    // whichever way the user leaves
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || !this.changesMade() || this.unsavedChanges.mayBeLost(question, ['Cancel', 'Close']);
  }

  protected updateNotes(notes: string): void {
    this.updatedNote.set(notes);
    this.changesMade.set(true);
  }

  protected async presentActionModal(): Promise<void> {
    if (this.hasUnsavedBulletin()) return void this.appActions.showAlertMessage(...UNSAVED_ACTION);
    const creation = await this.taskEditors.editCorrectiveAction(this.bulletinCreation(), this.updatedNote());
    if (!creation) return;
    this.bulletinCreation.set(creation);
    this.changesMade.set(true);
  }

  protected dismiss(): void {
    void this.ownModal.dismiss(undefined, 'cancel');
  }

  protected update(): void {
    const result: NoteEdit = { notes: this.updatedNote(), bulletinCreation: this.bulletinCreation() };
    void this.ownModal.dismiss(result, 'confirm');
  }
}

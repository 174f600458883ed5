/*
 * Asks for a message and its recipients, and hands the result to whoever opened the popup; it does
 * not send anything itself. The typed text and the list of assignees are the state, and the
 * displayed recipients and the Send button's condition are computed from them. Messages that
 * failed earlier can be passed in as `unsent`, which fills in both again. The popup closes with
 * the role 'confirm' and a result, or with 'cancel' and none, and the guard set in `ngOnInit`
 * depends on those two roles.
 */
import { Component, computed, inject, input, linkedSignal, type OnInit, signal } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { Capacitor } from '@capacitor/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { Confirmation } from '../services/confirmation';
import { ConnectionCheck } from '../services/connection-check';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import {
  type AssignmentDisplayItem,
  findByStaffId,
  getTaskAssignees,
  transformAssignmentsToDisplay,
} from '../tasks/assignees';
import { AssignmentService } from '../tasks/assignment-service';
import type { TaskAssignment } from '../tasks/task';
import { TaskAssigneeComponent } from '../tasks/task-assignee.component';
import { FormTextAreaInputComponent } from '../ui/form-text-area-input.component';
import { MenuSheet } from '../ui/menu-sheet';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';

export interface NewMessage {
  message: string;
  /** Null for everybody. */
  recipients: AssignmentDisplayItem[] | null;
}

/**
 * `canSend` looks for this very object with `includes`, so a copy with the same fields would not
 * count as everybody.
 */
const everyone: TaskAssignment = {
  parentTypeId: Configuration.NO_PARENT_TYPE_ID,
  parentId: 0,
  parentCategoryName: 'Everyone',
};

/** Takes a text and whom it is for; closes with a `NewMessage`, or with nothing. */
@Component({
  selector: 'app-add-message-popup',
  imports: [
    FormTextAreaInputComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    ModalHeadComponent,
    TaskAssigneeComponent,
  ],
  template: `
    <app-modal-head heading="Add Message" (closed)="dismiss()" />
    <ion-content>
      <div class="page">
        <form-text-area-input
          controlName="messageText"
          inputId="messageText"
          label="Message"
          placeholder="Write a message to send"
          [autoGrow]="true"
          [required]="true"
          [formGroup]="form"
        />
        <div>
          <ion-button expand="block" fill="outline" (click)="onRecipientsClick()">
            <ion-icon slot="start" src="assets/icon/mdi/group.svg" aria-hidden="true" />
            Send to
          </ion-button>
          @for (assignment of assignees(); track $index) {
            <app-task-assignee
              [assignment]="assignment"
              [showRemoveButton]="true"
              (removeClicked)="onRemoveAssignment(assignment)"
            />
          }
        </div>
      </div>
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <div class="actions">
          <ion-button fill="outline" (click)="dismiss()">Cancel</ion-button>
          <ion-button [disabled]="!canSend()" (click)="sendMsg()">Send</ion-button>
        </div>
      </ion-toolbar>
    </ion-footer>
  `,
  styles: `
    .page {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 20px;
      max-width: 640px;
      margin: 0 auto;
      padding: 20px 16px;
    }
    .page ion-button {
      margin: 0 0 8px;
    }
  `,
})
export class AddMessagePopupComponent implements OnInit {
  private readonly assignmentService = inject(AssignmentService);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly confirmation = inject(Confirmation);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly menuSheet = inject(MenuSheet);
  private readonly ownModal = inject(IonModalToken);
  private readonly staffList = inject(AppStore).selectSignal(state => state.staffState.staffList);
  private readonly unsavedChanges = inject(UnsavedChanges);

  /** What could not be sent, to be tried again. */
  readonly unsent = input<Bulletin[]>([]);

  protected readonly form = new FormGroup({ messageText: new FormControl('', { nonNullable: true }) });
  /**
   * Mirrors the form control, whose value is not a signal: without the copy `canSend` would not
   * notice typing.
   */
  private readonly messageText = signal('');
  /**
   * Starts from the unsent messages and can then be changed by the user; a new `unsent` input
   * discards those changes. Unsent messages for staff 4 and 9 give two assignees, while a single
   * one without a `staffId` gives everyone.
   */
  protected readonly assignees = linkedSignal<TaskAssignment[]>(() => {
    const people = this.unsent().filter(({ staffId }) => staffId);
    return people.length
      ? people.map(({ staffId }) => ({ parentTypeId: Configuration.STAFF_PARENT_TYPE_ID, parentId: staffId! }))
      : [everyone];
  });
  private readonly recipients = computed(() => transformAssignmentsToDisplay(this.assignees(), this.staffList()));
  /** What was meant for somebody who has left is not for everybody. */
  protected readonly canSend = computed(
    () => !!this.messageText() && (this.assignees().includes(everyone) || !!this.recipients().length),
  );

  /**
   * The subscription comes before `setValue`, so that the text of an unsent message reaches the
   * signal as well. The inputs are set by now, which they are not yet in the constructor. Closing
   * with 'confirm' or 'cancel' passes the guard at once, as does closing without any text; any
   * other way of closing first asks whether the text may be lost.
   */
  ngOnInit(): void {
    const { messageText } = this.form.controls;
    messageText.valueChanges.subscribe(text => this.messageText.set(text));
    messageText.setValue(this.unsent()[0]?.message ?? '');
    // a tap beside the popup is soon made
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || role === 'cancel' || !this.messageText() || this.unsavedChanges.mayBeLost();
  }

  /**
   * Closing the menu without a choice changes nothing. Choosing everyone replaces the people
   * picked so far, while selecting opens the list with the present recipients.
   */
  protected async onRecipientsClick(): Promise<void> {
    const choice = await this.menuSheet.choose('Send to', [
      { label: 'Everyone', icon: 'assets/icon/mdi/group.svg', value: 'everyone' },
      { label: 'Select recipients', icon: 'assets/icon/mdi/person.svg', value: 'select' },
    ]);
    if (choice?.value === 'everyone') this.assignees.set([everyone]);
    if (choice?.value !== 'select') return;
    const selection = await this.assignmentService.selectAssignees('multi', this.recipients(), true);
    // Leaving the selection without a result keeps the assignees as they were.
    if (selection) this.assignees.set(getTaskAssignees(selection.items));
  }

  protected onRemoveAssignment(removed: TaskAssignment): void {
    // Compares by reference, so the object must be the one that came from the list. Removing the
    // last assignee leaves the list empty and does not fall back to everyone.
    this.assignees.update(assignees => assignees.filter(assignee => assignee !== removed));
  }

  /**
   * Asks only on a native platform and only when there are unsent messages. Whatever the answer,
   * the popup closes: it decides merely whether the unsent messages are given up.
   */
  protected async dismiss(): Promise<void> {
    // on a phone they would be offered after each start
    if (Capacitor.isNativePlatform() && this.unsent().length && (await this.isGivenUp())) {
      this.bulletinActions.giveUpBulletins(this.unsent());
    }
    // The role 'cancel' gets past the guard, so the user is not asked about the text as well.
    void this.ownModal.dismiss(undefined, 'cancel');
  }

  /**
   * Somebody missing from the staff list, or listed with no user id or with 0, counts as having no
   * account.
   */
  private hasAccount({ parentId }: AssignmentDisplayItem): boolean {
    return (findByStaffId(this.staffList(), parentId ?? 0)?.userId ?? 0) > 0;
  }

  /** Messages are read in the app alone. */
  private async isFineWithout(unreachable: AssignmentDisplayItem[]): Promise<boolean> {
    if (!unreachable.length) return true;
    const names = unreachable.map(({ name }) => name).join(', ');
    const question = `This message does not reach those without an account: ${names}. Would you like to send it all the same?`;
    return this.confirmation.ask('No account', question, 'Send');
  }

  private isGivenUp(): Promise<boolean> {
    const question = 'This message has not been sent. Would you like to discard it?';
    return this.confirmation.ask('Unsent message', question, 'Discard', 'Keep');
  }

  /**
   * Declining to send without the unreachable people leaves the popup open with its text and
   * assignees intact.
   */
  protected async sendMsg(): Promise<void> {
    if (!this.connectionCheck.isOnline('send a message') || !this.canSend()) return;
    // Read once, before the question is asked, so the result holds the same people that the check
    // was made for.
    const recipients = this.recipients();
    if (!(await this.isFineWithout(recipients.filter(person => !this.hasAccount(person))))) return;
    // An empty list means everybody here: `canSend` lets one through only if `everyone` is among
    // the assignees, so people who could not be found do not turn into a message to all.
    const result: NewMessage = { message: this.messageText(), recipients: recipients.length ? recipients : null };
    void this.ownModal.dismiss(result, 'confirm');
  }
}

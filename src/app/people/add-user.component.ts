/*
 * Shows the form for inviting a new user and sends what was entered as one invitation. The values
 * live in a single userModel signal, which the fields change through one popup at a time. The
 * invite step hands a copy to the staff actions, then waits for the outcome in
 * staffState.invitation, which also locks the form while it reads 'saving'. On success the modal
 * closes with the role 'confirm'; a cancel has to pass the check that the constructor sets.
 */
import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnswerPopup } from '../forms/answers/answer-popup';
import { ConnectionCheck } from '../services/connection-check';
import { type NewUser, UserModel } from '../signin/user';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { isSaved } from '../store/record-save';
import { MenuSheet } from '../ui/menu-sheet';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { RecordFieldComponent } from '../ui/record-field.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import { StaffActions } from './staff-actions';

/**
 * The const assertion keeps each key a literal type, so userModel()[key] is checked by the
 * compiler. The same list draws the form, decides whether it is complete and tells whether there
 * is anything to lose.
 */
const fields = [
  {
    key: 'firstName',
    label: 'First Name',
    placeholder: 'Enter a first name...',
    answerType: Configuration.SHORT_TEXT_ANSWER_TYPE,
  },
  {
    key: 'lastName',
    label: 'Last Name',
    placeholder: 'Enter a last name...',
    answerType: Configuration.SHORT_TEXT_ANSWER_TYPE,
  },
  {
    key: 'email',
    label: 'Email',
    placeholder: "Enter the user's email...",
    answerType: Configuration.EMAIL_ADDRESS_ANSWER_TYPE,
  },
] as const;

const roles = [
  { value: Configuration.TABLET_ROLE_ID, label: 'Field Worker' },
  { value: Configuration.CONTRACTOR_ROLE_ID, label: 'Contractor' },
];

/** Invites somebody to an account of their own. Stays until the server has made it; then the code for their phone shows. */
@Component({
  selector: 'app-add-user',
  imports: [IonButton, IonContent, IonFooter, IonToolbar, ModalHeadComponent, RecordFieldComponent],
  template: `
    <app-modal-head goesBack heading="Invite New User" (closed)="cancel()" />
    <ion-content>
      <article [attr.inert]="isInviting() || null">
        <div class="card">
          @for (field of fields; track field.key) {
            <record-field
              required
              [label]="field.label"
              [value]="userModel()[field.key]"
              [placeholder]="field.placeholder"
              (edited)="edit(field)"
            />
          }
          <record-field label="Role" [value]="role()" [readOnly]="!userModel().email" (edited)="chooseRole()" />
        </div>
      </article>
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" [disabled]="!isComplete() || isInviting()" (click)="invite()">
          {{ isInviting() ? 'Creating invitation...' : 'Generate QR Invite' }}
        </ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
  styleUrl: '../ui/record-page.scss',
})
export class AddUserComponent {
  private readonly answerPopup = inject(AnswerPopup);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly destroyRef = inject(DestroyRef);
  private readonly menuSheet = inject(MenuSheet);
  private readonly ownModal = inject(IonModalToken);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  /** Who answers for the invitation. */
  readonly editorUserId = input.required<number | undefined>();

  protected readonly fields = fields;
  /**
   * newUser() reads the store, so this must stay below the line that injects it: field
   * initialisers run from top to bottom.
   */
  protected readonly userModel = signal(this.newUser());
  /**
   * Stays undefined when the roleId is neither of the two on offer.
   */
  protected readonly role = computed(() => roles.find(({ value }) => value === this.userModel().roleId)?.label);
  /**
   * An empty string counts as missing, just as null does. The role is not part of this test.
   */
  protected readonly isComplete = computed(() => fields.every(({ key }) => this.userModel()[key]));
  protected readonly isInviting = this.store.selectSignal(({ staffState }) => staffState.invitation === 'saving');

  constructor() {
    // Confirming closes at once, and so does leaving with all three fields empty. With one letter
    // in any of them, the answer of mayBeLost() decides. A changed role alone does not hold the
    // modal back.
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || !fields.some(({ key }) => this.userModel()[key]) || this.unsaved.mayBeLost();
  }

  protected async edit({ key, answerType, label }: (typeof fields)[number]): Promise<void> {
    if (!this.connectionCheck.mayEdit()) return;
    const value = await this.answerPopup.editText({
      answerType,
      questionText: label,
      fieldData: this.userModel()[key],
    });
    // Only undefined means that nothing was answered. An empty string is a real answer and clears
    // the field.
    if (value !== undefined) this.change({ [key]: value });
  }

  protected async chooseRole(): Promise<void> {
    const items = roles.map(role => ({ ...role, selected: role.value === this.userModel().roleId }));
    const role = await this.menuSheet.choose('Role', items);
    if (role) this.change({ roleId: role.value });
  }

  protected cancel(): void {
    void this.ownModal.dismiss(undefined, 'cancel');
  }

  protected async invite(): Promise<void> {
    if (this.isInviting() || !this.connectionCheck.isOnline('invite a user')) return;
    // The spread sends a copy with the editor added, so userModel itself stays as typed and can be
    // sent again after a failure.
    this.staffActions.createUser({ ...this.userModel(), lastModifiedByUserId: this.editorUserId() ?? null });
    const save$ = this.store.select(({ staffState }) => staffState.invitation);
    // The explicit destroyRef is needed because this runs outside an injection context. It ends
    // the watch on the store if the component goes first.
    if (await isSaved(save$.pipe(takeUntilDestroyed(this.destroyRef)))) {
      this.unsaved.withdraw();
      await this.ownModal.dismiss(undefined, 'confirm');
    }
  }

  private newUser(): NewUser {
    const { organisationState, userState } = this.store.getState();
    // The organisation must be loaded before this component is created, or the destructuring
    // throws.
    const { organisationId, tradingName } = organisationState!;
    return UserModel.createUser(organisationId, tradingName ?? '', userState.user?.supplierId ?? null);
  }

  private change(changes: Partial<NewUser>): void {
    // A signal compares by reference, so the change has to arrive as a new object for role and
    // isComplete to be worked out again.
    this.userModel.update(user => ({ ...user, ...changes }));
  }
}

/*
 * Shows one member of staff in a modal and gathers the user's changes until the server has stored
 * them. The record as last received lies at the bottom, the edits lie over it, and the model
 * computed from both feeds the title, the field rows and the count of filled mandatory fields.
 * Field edits go to the server together on confirm, whereas trainings are added and deleted at
 * once and live in a list of their own. The detail is requested when the network is first up, and
 * its answer comes back through a store subscription that has to exist before the request.
 */
import {
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  linkedSignal,
  type OnInit,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import dayjs from 'dayjs';
import { filter, firstValueFrom, skip, take } from 'rxjs';
import { AnswerPopup } from '../forms/answers/answer-popup';
import type { Resource } from '../library/resource';
import { ResourceAttachmentListComponent } from '../library/resource-attachment-list.component';
import { Confirmation } from '../services/confirmation';
import { ConnectionCheck } from '../services/connection-check';
import { Logger, LogLevel } from '../services/logger';
import { Modals } from '../services/modals';
import { PopUpService } from '../services/pop-up-service';
import { rebaseChanges } from '../services/whole-records';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { isSaved } from '../store/record-save';
import { upsert } from '../store/upsert';
import { splitGroups } from '../tasks/assignees';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { RecordFieldComponent } from '../ui/record-field.component';
import { RemovableRowComponent } from '../ui/removable-row.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import type { Staff, StaffTraining } from './staff';
import { StaffActions } from './staff-actions';
import { PinModeEnum, StaffModel } from './staff-model';
import { staffLists, StaffService } from './staff-service';
import type { Supplier } from './supplier';

/**
 * Answer type for each field that the plain text popup can edit. Position, supplier and PIN are
 * absent because ask() sends them to dialogs of their own before it looks anything up here.
 */
const answerTypes = {
  firstName: Configuration.SHORT_TEXT_ANSWER_TYPE,
  lastName: Configuration.SHORT_TEXT_ANSWER_TYPE,
  initials: Configuration.SHORT_TEXT_ANSWER_TYPE,
  employer: Configuration.SHORT_TEXT_ANSWER_TYPE,
  startDate: Configuration.DATE_ANSWER_TYPE,
  address: Configuration.ADDRESS_ANSWER_TYPE,
  phone: Configuration.PHONE_NUMBER_ANSWER_TYPE,
  signature: Configuration.SIGNATURE_ANSWER_TYPE,
};

/**
 * One row of the form, rebuilt by fields whenever the model changes. The missing property has
 * three states: undefined for an optional field, false for a mandatory one that is filled, and a
 * message for a mandatory one that is not.
 */
interface Field {
  key: keyof typeof answerTypes | 'position' | 'supplierId' | 'pin';
  label: string;
  placeholder: string;
  /**
   * Text for display, not the stored value: a PIN appears as '****' and a supplier id as the
   * supplier's name. Editing therefore reads the model again instead of this.
   */
  value: string | null;
  readOnly?: boolean;
  /** What is said when the field is needed and not filled. */
  missing?: string | false;
}

/** One person of the roster. Edits a copy, which stays on the screen until the server has it. */
@Component({
  selector: 'app-add-edit-staff',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    ModalHeadComponent,
    NoRowsComponent,
    RecordFieldComponent,
    RemovableRowComponent,
    ResourceAttachmentListComponent,
  ],
  templateUrl: './add-edit-staff.component.html',
  styleUrl: '../ui/record-page.scss',
})
export class AddEditStaffComponent implements OnInit {
  private readonly answerPopup = inject(AnswerPopup);
  private readonly confirmation = inject(Confirmation);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly destroyRef = inject(DestroyRef);
  private readonly modals = inject(Modals);
  private readonly ownModal = inject(IonModalToken);
  private readonly page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly popUpService = inject(PopUpService);
  private readonly staffActions = inject(StaffActions);
  private readonly staffService = inject(StaffService);
  private readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  readonly staff = input.required<Staff>();
  /** Who answers for the changes. */
  readonly editorUserId = input.required<number | undefined>();

  /** As the server has the person, once it has told. */
  private readonly record = linkedSignal(this.staff);
  /**
   * Holds changed properties only, to be spread over the record. edit() writes to it, and a newly
   * arrived record passes the existing edits through rebaseChanges instead of dropping them.
   */
  private readonly edits = linkedSignal({ source: this.record, computation: rebaseChanges(staffLists) });
  /** What was edited stays when the record arrives late. */
  protected readonly staffModel = computed((): Staff => ({ ...this.record(), ...this.edits() }));
  /**
   * Starts again from the record whenever that is replaced; between those moments adding and
   * deleting write to it directly. It stays out of the edits, so a new training does not count as
   * an unsaved change.
   */
  protected readonly trainings = linkedSignal(() => this.record().staffTrainings ?? []);
  /**
   * Remains 'offline' until the first request, and for a person with an id of 0 or below, for whom
   * nothing is requested.
   */
  protected readonly detail = signal<'offline' | 'loading' | 'loaded' | 'failed'>('offline');

  /**
   * Turns true with the first edit and is not set back, not even after a save. Closing after a
   * save therefore depends on the role 'confirm'.
   */
  protected readonly unsavedChanges = signal(false);
  /**
   * Keeps the messages about missing fields hidden until the user has tried to save once.
   */
  private readonly saveAttempted = signal(false);
  /**
   * True only for a save started from this page, whereas isServerBusy follows the save state that
   * all staff share.
   */
  protected readonly isSaving = signal(false);
  /** Another person may still be on their way to the server. */
  protected readonly isServerBusy = this.store.selectSignal(({ staffState }) => staffState.staffSave === 'saving');
  protected readonly isAddingTraining = signal(false);
  /**
   * The training whose deletion is under way, or null when there is none.
   */
  protected readonly deleting = signal<StaffTraining | null>(null);
  /** The field that was edited last. */
  protected readonly selectedAnswer = signal<Field['key'] | null>(null);

  private readonly organisation = this.store.selectSignal(({ organisationState }) => organisationState);
  private readonly supplierList = this.store.selectSignal(({ supplierState }) => supplierState.supplierList);
  private readonly isLoadingSuppliers = this.store.selectSignal(
    ({ supplierState }) => supplierState.loadingSupplierData,
  );
  private readonly userFeatures = this.store.selectSignal(({ userState }) => userState.userFeatures);
  /**
   * Read once when the component is created, so it does not follow later changes of the store as
   * the selected signals do.
   */
  private readonly isKelvo = editionOf(this.store.getState()) === 'kelvo';
  /**
   * Outside the kelvo edition a PIN is mandatory. Within it, only an organisation with
   * useScheduledFormsInTeamMode set needs one, and while no organisation is loaded the PIN is
   * optional.
   */
  private readonly staffRequiresPin = computed(
    () => !this.isKelvo || !!this.organisation()?.useScheduledFormsInTeamMode,
  );
  protected readonly usersParentTypeName = Configuration.USERS_PARENT_TYPE_NAME;

  /**
   * Falls back to 'Add Staff' as long as either name is empty, and follows the edits, so the
   * heading changes before anything is saved.
   */
  protected readonly title = computed(() => {
    const { firstName, lastName } = this.staffModel();
    return firstName && lastName ? StaffModel.displayName(this.staffModel()) : 'Add Staff';
  });
  protected readonly fields = computed((): Field[] => {
    const staff = this.staffModel();
    // Stays undefined while the list is not there or lacks the id. The row then shows 'Loading...'
    // or 'Unavailable', so that a chosen supplier does not look like an empty field.
    const supplier = this.supplierList()?.find(({ supplierId }) => supplierId === staff.supplierId);
    // The Number call makes dayjs read the value as milliseconds instead of parsing a date text.
    // Null would become 0 and show a day in 1970, which is why the row tests staff.startDate
    // before it formats.
    const startDate = dayjs(Number(staff.startDate));
    return [
      {
        key: 'firstName',
        label: 'First Name',
        placeholder: 'Enter First Name',
        value: staff.firstName,
        missing: !staff.firstName && 'Please enter a first name',
      },
      {
        key: 'lastName',
        label: 'Last Name',
        placeholder: 'Enter Last Name',
        value: staff.lastName,
        missing: !staff.lastName && 'Please enter a last name',
      },
      {
        key: 'initials',
        label: 'Initials',
        placeholder: 'Enter Initials',
        value: staff.initials,
        missing: !staff.initials && 'Please enter initials',
      },
      {
        key: 'position',
        label: 'User Group(s)',
        placeholder: 'Enter User Group(s)',
        value: staff.position && staff.position.replaceAll(',', ', '),
        readOnly: !this.userFeatures().editUserGroup,
      },
      { key: 'employer', label: 'Position', placeholder: 'Enter Position', value: staff.employer },
      {
        key: 'supplierId',
        label: this.organisation()?.supplierLabel || 'Supplier',
        placeholder: 'Select...',
        value: staff.supplierId ? (supplier?.name ?? (this.isLoadingSuppliers() ? 'Loading...' : 'Unavailable')) : null,
        readOnly: !this.isKelvo || !this.userFeatures().editSupplier,
      },
      {
        key: 'startDate',
        label: 'Start Date',
        placeholder: 'Enter Start Date',
        value: staff.startDate && startDate.isValid() ? startDate.format('DD/MM/YYYY') : null,
      },
      { key: 'address', label: 'Address', placeholder: 'Enter Address', value: staff.address },
      { key: 'phone', label: 'Phone', placeholder: 'Enter Phone Number', value: staff.phone },
      {
        key: 'pin',
        label: 'PIN',
        placeholder: 'Enter/Change PIN',
        value: staff.pin ? '****' : null,
        ...(this.staffRequiresPin() && { missing: staff.pin?.length !== 4 && 'Please enter a 4-digit PIN' }),
      },
      {
        key: 'signature',
        label: 'Signature',
        placeholder: 'Touch here to sign',
        value: staff.signature ? 'Signed' : null,
      },
    ];
  });
  /**
   * Compares with undefined because false also marks a mandatory field, one that is filled. With a
   * PIN required there are four such fields; names and initials without a PIN give 3 of 4, and
   * confirm() stops.
   */
  private readonly requiredFields = computed(() => this.fields().filter(({ missing }) => missing !== undefined));
  protected readonly requiredFieldCount = computed(() => this.requiredFields().length);
  protected readonly mandatoryFieldCount = computed(
    () => this.requiredFields().filter(({ missing }) => !missing).length,
  );

  /**
   * Puts a guard on the modal that holds this page. The checks run from left to right and end at
   * the first that allows leaving, so the user is asked only when there are unsaved changes and
   * the role is not 'confirm'.
   */
  constructor() {
    // whichever way the user leaves
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || !this.unsavedChanges() || this.unsaved.mayBeLost();
  }

  /**
   * Reads the staff input here because a required input has no value yet in the constructor.
   */
  ngOnInit(): void {
    const { staffId } = this.staff();
    if (staffId <= 0) return;
    // Has to be subscribed before loadDetail() can run: skip(1) drops the first value, and with a
    // later subscription that could be the very answer being waited for.
    this.store
      .select(({ staffState }) => staffState.selectedStaff)
      // the first one is left from an earlier visit
      .pipe(skip(1), takeUntilDestroyed(this.destroyRef))
      .subscribe(staff => {
        // A selection of somebody else, or none, leaves the record alone. The state is then judged
        // by the record itself, so trainings that were already there count as loaded even if this
        // answer brought nothing.
        if (staff?.staffId === staffId) this.record.set(staff);
        this.detail.set(this.record().staffTrainings ? 'loaded' : 'failed');
      });
    // Waits for the first moment online and then loads once. Because of take(1), a connection that
    // drops and returns later does not start another request.
    this.store
      .select(({ networkStatus }) => networkStatus)
      .pipe(filter(Boolean), take(1), takeUntilDestroyed(this.destroyRef))
      .subscribe(() => this.loadDetail());
  }

  /**
   * Only starts the request; 'loaded' or 'failed' is set by the subscription in ngOnInit().
   */
  protected loadDetail(): void {
    this.detail.set('loading');
    this.staffActions.loadStaffDetail(this.staff());
  }

  /**
   * Gives null before the first attempt to save, for optional fields and for filled ones, since
   * undefined and false both fall through to it.
   */
  protected errorOf({ missing }: Field): string | null {
    return (this.saveAttempted() && missing) || null;
  }

  protected async edit({ key, label }: Field): Promise<void> {
    if (!this.connectionCheck.mayEdit()) return;
    // Set before the popup opens, so the field stays marked even when the user closes the popup
    // without a change.
    this.selectedAnswer.set(key);
    const changes = await this.ask(key, label);
    if (!changes) return;
    // Merges into the edits as they are after the wait, not as they were when the popup opened,
    // because a record may have arrived meanwhile.
    this.edits.update(edits => ({ ...edits, ...changes }));
    this.unsavedChanges.set(true);
  }

  /** As dates are written where the user is. */
  protected dateOf({ whenCreated }: StaffTraining): string {
    return new Date(whenCreated).toLocaleDateString(undefined, { dateStyle: 'medium' });
  }

  protected async addTraining(): Promise<void> {
    if (this.isAddingTraining() || !this.connectionCheck.mayEdit()) return;
    // Set before the first await, so that a second tap finds it and returns. The finally block
    // clears it on each way out, including the return when nothing was chosen.
    this.isAddingTraining.set(true);
    try {
      const result = await this.answerPopup.edit({
        answerType: Configuration.RESOURCE_LIST_SELECT_ANSWER_TYPE,
        questionText: 'Select Training Resource',
        resourceTypeId: Configuration.DOCUMENT_RESOURCE_RESOURCE_TYPE_ID,
        disablePicture: true,
      });
      if (!result) return;
      const { resourceId } = result.value as Resource;
      const training = await firstValueFrom(this.staffService.addStaffTraining(this.staff().staffId, resourceId));
      if (!training) throw new Error('The server did not save the training');
      // The list grows only after the server has answered, since the reply carries the
      // staffTrainingId by which deleteItem() later names the training.
      this.trainings.update(trainings => upsert(trainings, 'staffTrainingId', training));
      this.tell(`Training resource added for ${this.staffModel().firstName}`);
    } catch (error) {
      Logger.log(
        LogLevel.ERROR,
        'add-edit-staff.component',
        'addTraining',
        'AddEditStaff.addTraining ERROR',
        (error as Error).message,
      );
      this.tell('Sorry, there was an Error adding the training resource');
    } finally {
      this.isAddingTraining.set(false);
    }
  }

  protected async deleteItem(training: StaffTraining): Promise<void> {
    if (!this.connectionCheck.mayEdit()) return;
    // it goes at once, whatever becomes of the other changes
    const question = `Would you like to delete "${training.resourceName}"?`;
    if (!(await this.confirmation.ask('Confirm', question, 'Yes', 'No'))) return;
    const { staffTrainingId } = training;
    this.deleting.set(training);
    // Stands in with -1 when there is no user or the user has no staff id.
    const ownStaffId = this.store.getState().userState.user?.staffId ?? -1;
    try {
      const reply = await firstValueFrom(this.staffService.deleteStaffTraining(staffTrainingId, ownStaffId));
      // A null reply counts as a failure only if the store also reports no network. Null while
      // online is taken as a finished deletion.
      if (reply === null && !this.store.getState().networkStatus) {
        throw new Error('The server is in a maintenance window');
      }
      // Compares ids instead of objects, because the list may have been rebuilt from a new record
      // during the wait.
      this.trainings.update(trainings => trainings.filter(training => training.staffTrainingId !== staffTrainingId));
    } catch {
      this.tell('Sorry, there was an Error deleting the training resource');
    } finally {
      this.deleting.set(null);
    }
  }

  /**
   * Closes with a role other than 'confirm', so the guard from the constructor still has its say.
   */
  protected cancel(): void {
    void this.ownModal.dismiss(undefined, 'cancel');
  }

  /** The page stays until the server has the person, so that nothing is lost when it refuses. */
  protected async confirm(): Promise<void> {
    // Gives way to any staff save in progress: the save state is shared, and the outcome awaited
    // below could otherwise belong to another person.
    if (this.isServerBusy()) return;
    this.saveAttempted.set(true);
    if (this.mandatoryFieldCount() < this.requiredFieldCount()) {
      // The messages appear only once Angular has drawn the change of saveAttempted. Without the
      // timeout the query would run before there is an error element to scroll to.
      setTimeout(() => this.page.querySelector('.error')?.scrollIntoView({ block: 'center', behavior: 'smooth' }));
      return;
    }
    if (!this.connectionCheck.isOnline('save staff')) return;
    this.isSaving.set(true);
    // the server has the trainings by now: they are no change of this record
    const edited = { ...this.staffModel(), lastModifiedByUserId: this.editorUserId() };
    // Passes the edited copy together with the record on which the edits lie.
    this.staffActions.addModifyStaff(edited, this.record());
    // Has to follow addModifyStaff(), because before that call the state still tells of an earlier
    // save.
    const save$ = this.store.select(({ staffState }) => staffState.staffSave);
    const hasSaved = await isSaved(save$.pipe(takeUntilDestroyed(this.destroyRef)));
    this.isSaving.set(false);
    // After a failure the edits are untouched and the page is open, so the user can simply confirm
    // again.
    if (!hasSaved) return;
    this.unsaved.withdraw();
    await this.ownModal.dismiss(undefined, 'confirm');
  }

  /** What the user has changed. */
  private async ask(key: Field['key'], label: string): Promise<Partial<Staff> | undefined> {
    // These three keys leave here, which also narrows the type: below, key is certain to be found
    // in answerTypes.
    if (key === 'pin') return this.createPin();
    if (key === 'supplierId') return this.askSupplier(label);
    if (key === 'position') return this.askUserGroups();
    // May be null. The comparison after the popup turns it into '', so confirming an empty field
    // that was empty before is no change.
    const fieldData = this.staffModel()[key];
    const value = await this.answerPopup.editText(
      { answerType: answerTypes[key], questionText: label, fieldData },
      { backdropDismiss: false },
    );
    // the Enter key also gives back what was there
    if (value === undefined || value === String(fieldData ?? '')) return undefined;
    // An empty text is kept as a change when there was something before; that is how a field is
    // cleared.
    const changes: Partial<Staff> = { [key]: value };
    if (key !== 'firstName' && key !== 'lastName') return changes;
    // Lays the new name over the model to have both names. Changing the first name to 'ann' beside
    // the last name 'Lee' gives the initials 'AL', replacing whatever was entered there. With one
    // name missing, the initials stay as they are.
    const { firstName, lastName } = { ...this.staffModel(), ...changes };
    return firstName && lastName ? { ...changes, initials: initialOf(firstName) + initialOf(lastName) } : changes;
  }

  private async createPin(): Promise<Partial<Staff> | undefined> {
    // Imported on demand, so the PIN dialog's code is not fetched until somebody opens it.
    const load = async () => (await import('./pin-entry.component')).PinEntryComponent;
    const title = `Create PIN for ${this.staffModel().firstName}`;
    const { data: pin, role } = await this.modals.open<string>('PIN', load, { pinMode: PinModeEnum.setUp, title });
    // Both a PIN and the role 'confirm' are needed; a dialog closed in another way changes
    // nothing.
    return pin && role === 'confirm' ? { pin } : undefined;
  }

  private async askSupplier(questionText: string): Promise<Partial<Staff> | undefined> {
    const result = await this.answerPopup.edit({
      answerType: Configuration.SUPPLIER_LIST_SELECT_ANSWER_TYPE,
      questionText,
      fieldData: this.staffModel().supplierId,
      disablePicture: true,
    });
    // Passes an empty result on as no change. The choice is not compared with the former one, so
    // picking the same supplier again counts as an edit.
    return result && { supplierId: (result.value as Supplier).supplierId };
  }

  private async askUserGroups(): Promise<Partial<Staff> | undefined> {
    const { staffPositions, groupStaffPositions } = this.organisation() ?? {};
    // The organisation's own groups come first, then those of its group. Duplicates are removed
    // later by a Set, which keeps the first occurrence and thereby this order.
    const offered = [...splitGroups(staffPositions), ...splitGroups(groupStaffPositions)];
    const held = [...new Set(splitGroups(this.staffModel().position))];
    // Without any groups on offer the user types the text freely. Otherwise the popup works with
    // '|' where the record has commas: 'Chef,Porter' goes in as 'Chef|Porter', and an answer
    // 'Chef|Bar' is stored as 'Chef,Bar'.
    const value = await this.answerPopup.editText(
      offered.length
        ? {
            answerType: Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE,
            questionText: 'User Group',
            fieldData: held.join('|'),
            // a group that the organisation has given up stays until somebody takes it away
            concatenatedAnswerChoices: [...new Set([...offered, ...held])].join('|'),
          }
        : {
            answerType: Configuration.SHORT_TEXT_ANSWER_TYPE,
            questionText: 'User Group',
            fieldData: this.staffModel().position,
          },
      { backdropDismiss: false },
    );
    // Only undefined means that the user gave no answer. An empty text goes through and takes away
    // all groups.
    return value === undefined ? undefined : { position: value.replaceAll('|', ',') };
  }

  private tell(message: string): void {
    void this.popUpService.showToast({ message, position: 'top' }, 3000);
  }
}

/**
 * Spreading splits the name by code points, so a character made of two UTF-16 units stays whole.
 * The name must not be empty, or there is no first element; ask() checks both names before
 * calling.
 */
const initialOf = (name: string): string => [...name][0].toUpperCase();

/*
 * Shows one supplier on a page and gathers changes to it until they are saved together. The
 * supplier selected in the store becomes the record only if its id matches the one in the
 * navigation state; the edits lie over it, and the model computed from both feeds the title, rows,
 * type and goods. Fields, type, days and goods all write through change(), and unsavedChanges is
 * derived from what collects there. A save waits for the outcome in the store and empties the
 * edits before it navigates back, because the question on leaving depends on them.
 */
import { DecimalPipe, formatDate, NgTemplateOutlet } from '@angular/common';
import { Component, computed, DestroyRef, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { AnswerPopup } from '../forms/answers/answer-popup';
import type { EditFieldParams } from '../forms/answers/edit-field-params';
import { ResourceAttachmentListComponent } from '../library/resource-attachment-list.component';
import { AnalyticService } from '../notifications/analytic-service';
import { ConnectionCheck } from '../services/connection-check';
import { rebaseChanges } from '../services/whole-records';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { type AnswerType, Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { isSaved } from '../store/record-save';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { MenuSheet } from '../ui/menu-sheet';
import { PageHeadComponent } from '../ui/page-head.component';
import { RecordFieldComponent } from '../ui/record-field.component';
import { RemovableRowComponent } from '../ui/removable-row.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import type { Supplier } from './supplier';
import { SupplierActions } from './supplier-actions';
import { supplierLists } from './supplier-service';

/**
 * The supplierTypeId that isGoods tests for. It decides whether the exemption row can appear.
 */
const GOODS = 1;

/**
 * The keys name the day flags of a supplier. With 'as const' they stay literal types, so
 * toggleDay() accepts these seven and no other property.
 */
const deliveryDays = [
  { key: 'deliveriesOnMonday', name: 'Monday' },
  { key: 'deliveriesOnTuesday', name: 'Tuesday' },
  { key: 'deliveriesOnWednesday', name: 'Wednesday' },
  { key: 'deliveriesOnThursday', name: 'Thursday' },
  { key: 'deliveriesOnFriday', name: 'Friday' },
  { key: 'deliveriesOnSaturday', name: 'Saturday' },
  { key: 'deliveriesOnSunday', name: 'Sunday' },
] as const;

/**
 * A fixed description of one row. It carries no value; valueOf() reads that from the model by key,
 * so these constants can be shared and need no rebuilding.
 */
interface Field {
  key: keyof Supplier;
  label: string;
  placeholder: string;
  answerType: AnswerType;
  /**
   * Title of the popup where it differs from the label of the row; editInfo() uses the label when
   * it is absent.
   */
  questionText?: string;
}

const { SHORT_TEXT_ANSWER_TYPE, PHONE_NUMBER_ANSWER_TYPE, CHECK_BOX_ANSWER_TYPE } = Configuration;
const name: Field = {
  key: 'name',
  label: 'Company Name',
  placeholder: 'Enter the company name',
  answerType: SHORT_TEXT_ANSWER_TYPE,
};
const exemptFromDUZ: Field = {
  key: 'exemptFromDUZ',
  label: 'Exempt From DUZ',
  placeholder: '',
  answerType: CHECK_BOX_ANSWER_TYPE,
};
/**
 * Rows that are there in each edition. The fields signal copies them into a new array to insert
 * the exemption row, so this one stays unchanged.
 */
const approval: Field[] = [
  {
    key: 'certificateNumber',
    label: 'Certification Number',
    placeholder: 'Enter the certification number',
    answerType: SHORT_TEXT_ANSWER_TYPE,
    questionText: 'Certificate Number',
  },
  {
    key: 'expiryDate',
    label: 'Certificate Expiry Date',
    placeholder: 'Enter certification expiry date',
    answerType: Configuration.DATE_ANSWER_TYPE,
  },
];
const approved: Field = {
  key: 'approved',
  label: 'Approved Supplier',
  placeholder: '',
  answerType: CHECK_BOX_ANSWER_TYPE,
};
const contact: Field[] = [
  {
    key: 'contactName',
    label: 'Contact Person',
    placeholder: 'Enter the name of the contact person',
    answerType: SHORT_TEXT_ANSWER_TYPE,
  },
  {
    key: 'phoneNumber',
    label: 'Phone Number',
    placeholder: 'Enter the phone number',
    answerType: PHONE_NUMBER_ANSWER_TYPE,
  },
  { key: 'fax', label: 'Fax Number', placeholder: 'Enter the fax number', answerType: PHONE_NUMBER_ANSWER_TYPE },
  {
    key: 'email',
    label: 'Email Address',
    placeholder: 'Enter Email Address',
    answerType: Configuration.EMAIL_ADDRESS_ANSWER_TYPE,
  },
  { key: 'address', label: 'Address', placeholder: 'Enter Address', answerType: Configuration.ADDRESS_ANSWER_TYPE },
];
const orderNotes: Field = {
  key: 'orderNotes',
  label: 'Order Notes',
  placeholder: 'Enter order notes',
  answerType: SHORT_TEXT_ANSWER_TYPE,
};
const notes: Field = {
  key: 'notes',
  label: 'Notes',
  placeholder: 'Enter any notes',
  answerType: Configuration.MULTILINE_TEXT_ANSWER_TYPE,
};

/** One supplier. Edits a copy, which stays on the screen until the server has it. */
@Component({
  selector: 'page-add-edit-supplier',
  imports: [
    DecimalPipe,
    GrowingListDirective,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    LoadingSkeletonComponent,
    NoRowsComponent,
    NgTemplateOutlet,
    PageHeadComponent,
    RecordFieldComponent,
    RemovableRowComponent,
    ResourceAttachmentListComponent,
  ],
  templateUrl: './add-edit-supplier.page.html',
  styleUrls: ['../ui/record-page.scss', './add-edit-supplier.page.scss'],
})
export class AddEditSupplierPage {
  private readonly answerPopup = inject(AnswerPopup);
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly destroyRef = inject(DestroyRef);
  private readonly menuSheet = inject(MenuSheet);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);
  private readonly supplierActions = inject(SupplierActions);
  private readonly unsaved = inject(UnsavedChanges);

  /** Whom the page was opened for: others may be saved or loaded meanwhile. */
  private readonly supplierId = (history.state as { supplierId?: number } | null)?.supplierId;
  private readonly selectedSupplier = this.store.selectSignal(({ supplierState }) => supplierState.selectedSupplier);
  /**
   * Uses the long form of linkedSignal because the computation needs its own former value, not
   * only the new selection.
   */
  private readonly record = linkedSignal<Supplier | null, Supplier | null>({
    source: this.selectedSupplier,
    // Opened for supplier 7, the page takes a selection of 7 and, when 9 is selected afterwards,
    // keeps the 7 it had. Before the first match there is no former value, and the result is null.
    computation: (selected, former) => (selected?.supplierId === this.supplierId ? selected : (former?.value ?? null)),
  });
  /**
   * Changed properties only. When a matching record is replaced, rebaseChanges carries the edits
   * over to the new one.
   */
  private readonly edits = linkedSignal({ source: this.record, computation: rebaseChanges(supplierLists) });
  /** What was edited stays when the record arrives late. */
  protected readonly supplierModel = computed(() => {
    const record = this.record();
    // Stays null until there is a record. The methods that read the model with '!' rely on being
    // called only after that.
    return record && { ...record, ...this.edits() };
  });
  /**
   * Counts keys and does not compare values: a day switched on and off again still leaves its key
   * behind and counts as a change.
   */
  protected readonly unsavedChanges = computed(() => Object.keys(this.edits()).length > 0);
  protected readonly isSaving = signal(false);
  /** Another supplier may still be on its way to the server. */
  protected readonly isServerBusy = this.store.selectSignal(
    ({ supplierState }) => supplierState.supplierSave === 'saving',
  );
  /** The field that was edited last. */
  protected readonly selectedAnswer = signal<keyof Supplier | null>(null);

  protected readonly isKelvo = editionOf(this.store.getState()) === 'kelvo';
  protected readonly supplierLabel = this.store.selectSignal(
    ({ organisationState }) => organisationState?.supplierLabel || 'Supplier',
  );
  private readonly mayEditSuppliers = this.store.selectSignal(({ userState }) => userState.userFeatures.editSupplier);
  /** Whether types, days and goods can be chosen. */
  protected readonly canChoose = computed(
    () => this.mayEditSuppliers() && !!this.supplierModel()?.name && !this.supplierModel()?.organisationGroupId,
  );

  protected readonly isGoods = computed(() => this.supplierModel()?.supplierTypeId === GOODS);
  /**
   * Null means that the record is still awaited, whereas a supplier without a name is shown as one
   * being added.
   */
  protected readonly title = computed(() => {
    const supplier = this.supplierModel();
    return supplier ? supplier.name || `Add New ${this.supplierLabel()}` : 'Loading...';
  });
  private readonly supplierTypes = this.store.selectSignal(({ supplierState }) => supplierState.supplierTypeList);
  /**
   * Undefined while the supplier has no type or the list of types does not contain it.
   */
  protected readonly typeName = computed(() => {
    const supplier = this.supplierModel();
    return this.supplierTypes().find(({ supplierTypeId }) => supplierTypeId === supplier?.supplierTypeId)?.name;
  });
  /**
   * The exemption stands between the certificate rows and the approval, and only for goods outside
   * the kelvo edition. Since isGoods follows the edits, choosing another type shows or hides the
   * row at once.
   */
  protected readonly fields = computed(() => ({
    name,
    approval: [...approval, ...(!this.isKelvo && this.isGoods() ? [exemptFromDUZ] : []), approved],
    contact,
    orderNotes,
    notes,
  }));
  protected readonly deliveryDays = deliveryDays;
  /**
   * The goods are stored as one text separated by '|'. Splitting an empty text gives one empty
   * item, which the filter removes, as it does the gap in 'Fish||Meat'. The positions in this list
   * are the ones deleteItem() expects.
   */
  protected readonly suppliedItems = computed(
    () => this.supplierModel()?.goodsSupplied?.split('|').filter(Boolean) ?? [],
  );
  private readonly staffList = this.store.selectSignal(({ staffState }) => staffState.staffList);
  protected readonly supplierStaff = computed(() => {
    // An id of 0 or below is matched with nobody, so a supplier without a real id does not collect
    // staff whose supplierId happens to be 0.
    const supplierId = this.supplierModel()?.supplierId ?? 0;
    return supplierId > 0 ? (this.staffList()?.filter(staff => staff.supplierId === supplierId) ?? []) : [];
  });
  protected readonly suppliersParentTypeName = Configuration.SUPPLIERS_PARENT_TYPE_NAME;

  constructor() {
    inject(AnalyticService).setPageName('Supplier Detail Page');
  }

  /**
   * Ionic keeps pages alive in its navigation stack, so this runs on each return to the page, when
   * the constructor does not run again.
   */
  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('supplierDetail');
  }

  /** Whichever way the user leaves. */
  async mayLeave(): Promise<boolean> {
    // Without a user in the store nobody is asked, so unsaved changes do not hold up leaving in
    // that case.
    return !this.unsavedChanges() || !this.store.getState().userState.user || this.unsaved.mayBeLost();
  }

  protected valueOf({ key, answerType }: Field): string | null {
    const value = this.supplierModel()![key];
    // Goes through Number because a flag may come as text: '0' is truthy by itself, but as a
    // number it gives 'No'. Null also gives 'No'.
    if (answerType === CHECK_BOX_ANSWER_TYPE) return Number(value) ? 'Yes' : 'No';
    // Tested before the conversion, since null would turn into 0 and show a day in 1970.
    if (key === 'expiryDate') return value ? formatDate(Number(value), 'MMM d, y', 'en-US') : null;
    return value as string | null;
  }

  protected async editInfo({ key, label, answerType, questionText = label }: Field): Promise<void> {
    if (!this.mayEdit()) return;
    // Remembered before the popup opens, to tell afterwards whether the answer differs. A null
    // counts as an empty text in that comparison.
    const fieldData = this.supplierModel()![key];
    const result = await this.ask(key, { answerType, questionText, fieldData });
    // the Enter key also gives back what was there
    if (!result || result.value === (fieldData ?? '')) return;
    const value = result.value;
    // The expiry date is held in two forms that have to change together: an answer of '86400000'
    // gives the number 86400000 and the text '1970-01-02T00:00:00.000Z'.
    this.change(
      key === 'expiryDate'
        ? { expiryDate: Number(value), expiryDateAsDate: new Date(Number(value)).toISOString() }
        : { [key]: value },
    );
  }

  protected async chooseType(): Promise<void> {
    const items = this.supplierTypes().map(({ supplierTypeId: value, name: label }) => ({
      value,
      label,
      selected: value === this.supplierModel()!.supplierTypeId,
    }));
    const type = await this.menuSheet.choose('Type', items);
    // Tests the chosen item, not its id, so closing the menu is the only thing that counts as no
    // choice.
    if (!type) return;
    this.selectedAnswer.set('supplierTypeId');
    this.change({ supplierTypeId: type.value });
  }

  protected toggleDay(day: (typeof deliveryDays)[number]['key']): void {
    // A day that was never set is undefined, and its negation switches it on.
    if (this.mayEdit()) this.change({ [day]: !this.supplierModel()![day] });
  }

  protected async addItem(): Promise<void> {
    if (!this.mayEdit()) return;
    const result = await this.ask('goodsSupplied', {
      answerType: SHORT_TEXT_ANSWER_TYPE,
      questionText: 'Enter the goods/services supplied',
    });
    // The list is read after the popup has closed, so the new item joins the current goods:
    // 'Fish|Meat' and 'Eggs' give 'Fish|Meat|Eggs'. An empty answer adds nothing.
    if (result?.value) this.change({ goodsSupplied: [...this.suppliedItems(), result.value].join('|') });
  }

  protected deleteItem(place: number): void {
    // toSpliced returns a copy and leaves the array cached by the computed signal intact. Place 1
    // of 'Fish|Meat|Eggs' leaves 'Fish|Eggs', and removing the last remaining item stores an empty
    // text.
    if (this.mayEdit()) this.change({ goodsSupplied: this.suppliedItems().toSpliced(place, 1).join('|') });
  }

  /**
   * Only navigates; whether unsaved changes may be lost is decided in mayLeave(). save() leaves
   * the page by this method too.
   */
  protected cancel(): void {
    void this.navController.navigateBack('/supplier');
  }

  /** The page stays until the server has the supplier, so that nothing is lost when it refuses. */
  protected async save(): Promise<void> {
    // The save state is shared by all suppliers, so a second save has to wait, or the outcome read
    // below could belong to the other one.
    if (this.isServerBusy() || !this.connectionCheck.isOnline('save a supplier')) return;
    this.isSaving.set(true);
    this.supplierActions.saveSupplier(this.supplierModel()!, this.record()!);
    // Selected after saveSupplier() has been called, because until then the state tells of an
    // earlier save. The wait ends when the page is destroyed.
    const save$ = this.store.select(({ supplierState }) => supplierState.supplierSave);
    const hasSaved = await isSaved(save$.pipe(takeUntilDestroyed(this.destroyRef)));
    this.isSaving.set(false);
    if (!hasSaved) return;
    // Has to come before cancel(): with edits left, unsavedChanges would still be true and the
    // user would be asked about changes that the server already has.
    this.edits.set({});
    this.cancel();
    this.unsaved.withdraw();
  }

  /**
   * Marks the field before the popup opens, so the mark stays even without an answer. The params
   * are spread last and can therefore override disablePicture.
   */
  private ask(key: keyof Supplier, params: EditFieldParams) {
    this.selectedAnswer.set(key);
    return this.answerPopup.edit({ disablePicture: true, ...params }, { backdropDismiss: false });
  }

  /** Says why not. */
  private mayEdit(): boolean {
    // The checks run in order and the first that fails ends the method, so at most one message of
    // this page appears.
    if (!this.connectionCheck.mayEdit()) return false;
    const { organisationGroupId, organisationId } = this.supplierModel()!;
    // A supplier counts as group level if it has a group id or lacks an organisation id; either is
    // enough to refuse.
    if (organisationGroupId || !organisationId) {
      this.appActions.showAlertMessage(
        'You cannot edit a group level Supplier. Please contact your group administrator.',
      );
      return false;
    }
    // in a kitchen, everybody keeps the details of suppliers up to date
    if (this.isKelvo && !this.mayEditSuppliers()) {
      this.appActions.showAlertMessage(`You do not have permission to edit this ${this.supplierLabel()}`);
      return false;
    }
    return true;
  }

  private change(changes: Partial<Supplier>): void {
    // Builds a new object, because a signal notifies its readers only when the reference changes.
    // For a property edited twice the later value wins, and other edits stay.
    this.edits.update(edits => ({ ...edits, ...changes }));
  }
}

import {
  Component,
  computed,
  DestroyRef,
  inject,
  Injector,
  input,
  linkedSignal,
  type OnInit,
  type Signal,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { CapturedImage } from '../services/file-service';
import { isSame } from '../services/same-list';
import { AppStore } from '../store/app-store';
import { CustomFieldValueHelper } from '../store/custom-field-value';
import { followForm } from '../ui/follow-form';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { PageProgressIndicatorComponent } from '../ui/page-progress-indicator.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import {
  AiAnalysingEquipmentPhotoComponent,
  type AiAnalysisErrorType,
} from './analysis/ai-analysing-equipment-photo.component';
import { AiPrefill } from './analysis/ai-prefill';
import { AiPrefillBannerComponent } from './analysis/ai-prefill-banner.component';
import type { EquipmentAiResult } from './analysis/equipment-ai-service';
import type { Equipment, EquipmentCategory } from './equipment';
import type { EquipmentFormStructure } from './equipment-core-fields';
import { EquipmentImageCaptureService, type PhotoSource } from './equipment-image-capture-service';
import { EquipmentSaving } from './equipment-saving';
import { EquipmentKeyInformationComponent } from './form/equipment-key-information.component';
import { EquipmentOptionalDetailsComponent } from './form/equipment-optional-details.component';
import { EquipmentPhotoComponent } from './form/equipment-photo.component';
import { EquipmentQrCodeComponent } from './form/equipment-qr-code.component';
import {
  type EquipmentForm,
  equipmentFormGroups,
  EquipmentTreeBuildingService,
} from './form/equipment-tree-building-service';

/** Makes or changes an item of equipment. Each page is saved when the user leaves it; closes with whether one was. */
@Component({
  selector: 'add-edit-equipment',
  imports: [
    AiAnalysingEquipmentPhotoComponent,
    AiPrefillBannerComponent,
    EquipmentKeyInformationComponent,
    EquipmentOptionalDetailsComponent,
    EquipmentPhotoComponent,
    EquipmentQrCodeComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
    ModalHeadComponent,
    PageProgressIndicatorComponent,
  ],
  templateUrl: './add-edit-equipment.component.html',
  styleUrls: ['../tasks/task-editor.scss', '../tasks/add-edit-task.component.scss'],
  providers: [AiPrefill, EquipmentSaving],
})
export class AddEditEquipmentComponent implements OnInit {
  private readonly aiPrefill = inject(AiPrefill);
  private readonly destroyRef = inject(DestroyRef);
  private readonly equipmentTreeBuildingService = inject(EquipmentTreeBuildingService);
  private readonly imageCaptureService = inject(EquipmentImageCaptureService);
  private readonly injector = inject(Injector);
  private readonly ownModal = inject(IonModalToken);
  private readonly saving = inject(EquipmentSaving);
  private readonly store = inject(AppStore);
  private readonly unsavedChanges = inject(UnsavedChanges);

  readonly equipment = input.required<Equipment>();
  /** For the page of the QR code. */
  readonly initialQrCode = input<string | null>(null);
  readonly initialPageNumber = input(0);
  /** Tells what a new item is, before the first page. One that is there gets it with its page. */
  readonly photo = input<CapturedImage | null>(null);
  readonly photoSource = input<PhotoSource>('gallery');
  /** Shows that page only. */
  readonly restrictToInitialPage = input(false);
  readonly useMilesInsteadOfKilometres = input<boolean | null>(false);

  private readonly analysis = viewChild(AiAnalysingEquipmentPhotoComponent);
  private readonly content = viewChild.required(IonContent);
  protected readonly isSaving = this.saving.isSaving;
  protected readonly pageNumbers = computed(() =>
    this.restrictToInitialPage() ? [this.initialPageNumber()] : equipmentFormGroups.map((_, page) => page),
  );
  /** While the model reads it. */
  protected readonly analysedPhoto = linkedSignal(() => (this.equipment().plantId ? null : this.photo()));
  protected readonly isAnalysisDone = computed(() => !!this.analysis()?.isButtonsDisabled());
  private isRetaking = false;
  protected readonly isPrefilled = signal(false);
  protected readonly currentPageNumber = signal(0);
  /** Pages are drawn when the user comes to them, and stay. */
  protected readonly furthestPageNumber = signal(0);
  protected readonly isFirstPage = computed(() => this.currentPageNumber() === this.pageNumbers()[0]);
  protected readonly isLastPage = computed(() => this.currentPageNumber() === this.pageNumbers().at(-1));

  protected form!: EquipmentForm;
  protected name!: Signal<string>;
  private invalidPages!: Signal<boolean[]>;
  protected readonly isInvalid = computed(() => this.invalidPages()[this.currentPageNumber()]);
  /** All there could be, and what there is of it for this item. */
  private structure!: EquipmentFormStructure;
  private readonly shown = signal<EquipmentFormStructure>({ sections: [] });
  /** Of a new item, as it was chosen last. */
  private category: EquipmentCategory | null = null;
  /** The operational details as the user came to them: a new item has some from its category, to be saved with the page. */
  private detailsBefore: unknown;
  /** Of each page. */
  protected readonly sections = computed(() =>
    equipmentFormGroups.map(name =>
      this.shown().sections.filter(({ id }) => this.equipmentTreeBuildingService.getFormSectionName(id) === name),
    ),
  );

  ngOnInit(): void {
    const equipment = this.equipment();
    this.saving.item = equipment;
    this.aiPrefill.isAiFlow = !!this.photo();
    this.structure = this.equipmentTreeBuildingService.buildFormStructure();
    this.form = this.equipmentTreeBuildingService.initForm(
      this.structure,
      equipment,
      !!this.useMilesInsteadOfKilometres(),
    );
    this.shown.set(this.equipmentTreeBuildingService.showHideSectionFields(equipment, null, this.structure));
    this.show(this.initialPageNumber());

    const { keyinformation, photo, qrcode } = this.form.controls;
    const { name, categoryId } = keyinformation.controls;
    this.name = followForm(name, () => name.value?.trim() ?? '', this.injector);
    const findInvalidPages = () => equipmentFormGroups.map(name => this.form.controls[name].invalid);
    this.invalidPages = followForm(this.form, findInvalidPages, this.injector);
    categoryId.valueChanges.pipe(takeUntilDestroyed(this.destroyRef)).subscribe(id => this.onCategoryChanged(id));
    if (this.initialQrCode()) {
      qrcode.controls['qrCode'].setValue(this.initialQrCode());
      qrcode.controls['qrCode'].markAsDirty();
    }
    if (equipment.plantId && this.photo()) {
      photo.controls['attachments'].setValue(this.photo());
      photo.controls['attachments'].markAsDirty();
    }

    // whichever way the user leaves
    this.ownModal.canDismiss = async (_data, role) => role === 'confirm' || this.mayClose();
    this.destroyRef.onDestroy(() => {
      if (!this.saving.item.plantId) this.aiPrefill.logCancelled();
    });
  }

  protected close(): void {
    void this.ownModal.dismiss(this.saving.hasSavedChanges, 'cancel');
  }

  protected goBack(): Promise<void> | void {
    return this.isFirstPage() ? this.close() : this.goTo(this.currentPageNumber() - 1);
  }

  protected async goTo(page: number): Promise<void> {
    const left = equipmentFormGroups[this.currentPageNumber()];
    if (this.form.controls[left].dirty) {
      const isNew = !this.saving.item.plantId;
      if (!(await this.saving.save(left, this.form, this.shown()))) return;
      if (isNew) this.aiPrefill.logSaved(this.form, this.shown());
    }
    if (!this.pageNumbers().includes(page)) {
      const { photo } = this.form.controls;
      // one that could not be sent before
      if (photo.dirty && left !== 'photo') await this.saving.save('photo', this.form, this.shown());
      if (photo.dirty) return this.show(equipmentFormGroups.indexOf('photo'));
      await this.ownModal.dismiss(this.saving.hasSavedChanges, 'confirm');
      return;
    }
    this.show(page);
    void this.content().scrollToTop();
  }

  protected onAiAnalysisComplete(result: EquipmentAiResult): void {
    this.aiPrefill.fill(this.form, result, this.analysedPhoto()!);
    this.isPrefilled.set(true);
    this.analysedPhoto.set(null);
  }

  protected onEnterManually(error: AiAnalysisErrorType): void {
    this.aiPrefill.goOnManually(error, this.photoSource());
    this.analysedPhoto.set(null);
  }

  protected async retakePhoto(): Promise<void> {
    if (this.isRetaking) return;
    this.isRetaking = true;
    this.analysis()!.cancelCurrentAnalysis();
    const photo = await this.imageCaptureService.captureImage(this.photoSource());
    this.isRetaking = false;
    if (photo) this.analysedPhoto.set(photo);
    else this.close();
  }

  private show(page: number): void {
    if (page !== this.currentPageNumber()) this.isPrefilled.set(false);
    this.detailsBefore = this.form.controls.other.getRawValue();
    this.currentPageNumber.set(page);
    this.furthestPageNumber.update(furthest => Math.max(furthest, page));
  }

  /** What there is of a new item depends on its category, also when that is corrected; others keep what they have. */
  private onCategoryChanged(categoryId: number | null): void {
    const item = this.equipment();
    if (item.plantId) return;
    const categories = this.store.getState().equipmentState.equipmentCategories;
    const category = categories?.find(({ plantCategoryId }) => plantCategoryId === categoryId) ?? null;
    const entered = this.saving.item.customFields?.filter(value => CustomFieldValueHelper.readCustomFieldValue(value));
    const categoryCustomFields = [...(category?.categoryCustomFields ?? []), ...(entered ?? [])];
    this.shown.set(
      this.equipmentTreeBuildingService.showHideSectionFields(
        item,
        category && { ...category, categoryCustomFields },
        this.structure,
      ),
    );
    if (category) {
      this.equipmentTreeBuildingService.inheritValuesFromSelectedCategory(category, this.form, this.category);
      this.category = category;
    }
    this.aiPrefill.fillDescription(this.form, this.shown());
  }

  private async mayClose(): Promise<boolean> {
    if (this.analysedPhoto()) return !this.isAnalysisDone();
    const { other, photo } = this.form.controls;
    const page = this.form.controls[equipmentFormGroups[this.currentPageNumber()]];
    return (
      (!page.dirty && !photo.dirty) ||
      (page === other && !photo.dirty && isSame(other.getRawValue(), this.detailsBefore)) ||
      this.unsavedChanges.mayBeLost(
        "You've made changes that haven't been saved. If you close now, your edits will be lost. Do you want to continue?",
        ['Stay on page', 'Discard changes and close'],
        'Unsaved changes',
      )
    );
  }
}

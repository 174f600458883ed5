import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import { newTempId } from '../forms/answers/add-photos';
import { AnswerPopup } from '../forms/answers/answer-popup';
import { CommonAnswerPhotoGridComponent } from '../forms/answers/common-answer-photo-grid.component';
import type { EditFieldParams } from '../forms/answers/edit-field-params';
import { type AttachmentDisplayItem, setupAttachment } from '../forms/engine/answer-files';
import { isIdList, readIdList, writeIdList } from '../forms/engine/id-list';
import { type Resource, resourcesOfType } from '../library/resource';
import { StaffModel } from '../people/staff-model';
import { BrowserService } from '../services/browser-service';
import { ConnectionCheck } from '../services/connection-check';
import { Modals } from '../services/modals';
import { PopUpService } from '../services/pop-up-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { isSaved } from '../store/record-save';
import { selectNow } from '../store/select-now';
import { MenuSheet } from '../ui/menu-sheet';
import { PageHeadComponent } from '../ui/page-head.component';
import { PictureModals } from '../ui/picture-modals';
import { UnsavedChanges } from '../ui/unsaved-changes';
import {
  calendarDate,
  type Hazard,
  hazardConsequenceRatings,
  HazardDuration,
  HazardDurationLabels,
  hazardLikelihoodRatings,
  HazardUtil,
  isLive,
  isStandardPpe,
  NO_BOARD,
  splitNames,
} from './hazard';
import { HazardActions } from './hazard-actions';
import { PpeIconComponent } from './ppe-icon.component';
import { ppeImageLookup } from './ppe-images';
import { RiskLevelComponent, riskLevelStyle } from './risk-level.component';

const standardPpe = Object.keys(ppeImageLookup);

/** One hazard of the selected site. Edits a copy, which stays on the screen until it is saved. */
@Component({
  selector: 'app-add-edit-hazard',
  imports: [
    CommonAnswerPhotoGridComponent,
    DatePipe,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    PageHeadComponent,
    PpeIconComponent,
    RiskLevelComponent,
  ],
  templateUrl: './add-edit-hazard.page.html',
  styleUrl: './add-edit-hazard.page.scss',
})
export class AddEditHazardPage {
  private readonly answerPopup = inject(AnswerPopup);
  private readonly appActions = inject(AppActions);
  protected readonly browserService = inject(BrowserService);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly hazardActions = inject(HazardActions);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly pictureModals = inject(PictureModals);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  protected readonly hazard = signal(this.hazardToEdit());
  private readonly unsavedChanges = signal(false);
  protected readonly isSaving = this.store.selectSignal(({ hazardState }) => hazardState.hazardSave === 'saving');
  private readonly userState = this.store.selectSignal(({ userState }) => userState);
  protected readonly readOnly = computed(() => {
    const { user, userFeatures } = this.userState();
    return user?.staffId !== this.hazard().createdByStaffId && !userFeatures.editAllHazards;
  });

  protected readonly liveUntilMode = HazardDuration.LiveUntil;
  protected readonly status = computed(() => HazardDurationLabels[this.hazard().unitSymbol!] ?? '');
  protected readonly endDate = computed(() => {
    const { upperWarning } = this.hazard();
    return upperWarning ? calendarDate(upperWarning) : '';
  });
  private readonly now = selectNow(this.store);
  /** Such a hazard is on no board, and nobody could open it again. */
  protected readonly endProblem = computed(() => {
    const hazard = this.hazard();
    if (this.readOnly() || hazard.unitSymbol !== HazardDuration.LiveUntil || isLive(hazard, this.now())) return null;
    return hazard.upperWarning
      ? 'This day is over. Choose a later one, or nobody will see the hazard.'
      : 'Choose the last day, or nobody will see the hazard.';
  });
  private readonly activityTypes = this.store.selectSignal(({ activityTypes }) => activityTypes ?? []);
  protected readonly hasCategories = computed(() => this.activityTypes().length > 0);
  protected readonly categories = computed(() => splitNames(this.hazard().correctAnswer));
  protected readonly controlMeasures = computed(() => splitNames(this.hazard().notes));
  protected readonly ratings = [
    {
      field: 'lowerWarning',
      label: 'Residual Risk Impact - Consequence',
      header: 'Hazard Consequence',
      subHeader: 'Select impact...',
      placeholder: 'Select consequence rating...',
      names: hazardConsequenceRatings,
    },
    {
      field: 'answerNumeric',
      label: 'Residual Risk Impact - Likelihood',
      header: 'Hazard Likelihood',
      subHeader: 'Select likelihood rating...',
      placeholder: 'Select likelihood rating...',
      names: hazardLikelihoodRatings,
    },
  ] as const;
  protected readonly standardPpe = standardPpe;
  protected readonly ppe = computed(() => splitNames(this.hazard().unitName));
  protected readonly customPpe = computed(() => this.ppe().filter(name => !isStandardPpe(name)));
  protected readonly displayPhotoArray = computed(() => {
    const { attachments, attachmentToDelete, tempAttachments } = this.hazard();
    return setupAttachment([...(attachments ?? []), ...(tempAttachments ?? [])]).filter(
      ({ file }) => !attachmentToDelete?.includes(file),
    );
  });
  private readonly staffList = this.store.selectSignal(({ staffState }) => staffState.staffList);
  protected readonly createdByStaffName = computed(() =>
    StaffModel.displayName(this.staffList()?.find(({ staffId }) => staffId === this.hazard().createdByStaffId)),
  );
  protected readonly disableSave = computed(() => {
    const { answerNumeric, answerText, lowerWarning } = this.hazard();
    return !answerText || !lowerWarning || !answerNumeric || !!this.endProblem() || this.isSaving();
  });

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('add-edit-hazard');
  }

  /** Whichever way the user leaves; a save that is under way may still fail. */
  async mayLeave(): Promise<boolean> {
    await this.isHazardSaved();
    return !this.unsavedChanges() || !this.store.getState().userState.user || this.unsaved.mayBeLost();
  }

  protected async editDescription(): Promise<void> {
    const result = await this.editInfo({
      answerType: Configuration.HAZARD_RISKS_ANSWER_TYPE,
      questionText: 'Description',
      fieldData: { name: this.hazard().answerText },
      resourceTypeId: Configuration.HAZARD_RESOURCE_TYPE_ID,
    });
    if (result) this.change({ answerText: (result.value as Resource).name });
  }

  protected async editStatus(): Promise<void> {
    const { NotLive, Ongoing, LiveUntil } = HazardDuration;
    const choices = [NotLive, Ongoing, LiveUntil];
    const result = await this.editInfo({
      answerType: Configuration.MULTI_CHOICE_ANSWER_TYPE,
      questionText: 'Duration Type',
      fieldData: this.status(),
      concatenatedAnswerChoices: choices.map(code => HazardDurationLabels[code]).join('|'),
    });
    if (result) this.change({ unitSymbol: choices.find(code => HazardDurationLabels[code] === result.value) });
  }

  /** The hazard is live until that day is over. */
  protected async editEndDate(): Promise<void> {
    const result = await this.editInfo({
      answerType: Configuration.DATE_ANSWER_TYPE,
      questionText: 'Hazard End Date',
      fieldData: this.hazard().upperWarning,
    });
    if (result) this.change({ upperWarning: dayjs(Number(result.value)).endOf('day').valueOf() });
  }

  protected async editCategories(): Promise<void> {
    // a category that the organisation has given up stays until somebody takes it away
    const choices = new Set([...this.activityTypes().map(({ name }) => name), ...this.categories()]);
    const result = await this.editInfo({
      answerType: Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE,
      questionText: 'Hazard Category',
      fieldData: this.hazard().correctAnswer,
      concatenatedAnswerChoices: [...choices].join('|'),
    });
    if (result) this.change({ correctAnswer: String(result.value ?? '') });
  }

  protected async editControlMeasures(): Promise<void> {
    const resourceTypeId = Configuration.ACTION_CONTROL_RESOURCE_TYPE_ID;
    const resources = resourcesOfType(this.store.getState().resourceState.resourceList, resourceTypeId);
    const measures = this.controlMeasures().map(name => ({
      resourceId: resources.find(resource => resource.name === name)?.resourceId ?? 0,
      name,
    }));
    const result = await this.editInfo({
      answerType: Configuration.ACTION_CONTROL_MEASURES_ANSWER_TYPE,
      questionText: 'Control Measures',
      fieldData: writeIdList(measures),
      resourceTypeId,
      canHaveMultipleAnswers: true,
    });
    if (!result) return;
    const chosen = isIdList(result.value) ? readIdList(result.value) : [];
    this.change({ notes: chosen.map(({ name }) => name).join('|') });
  }

  protected async addPpe(): Promise<void> {
    const result = await this.editInfo({ answerType: Configuration.SHORT_TEXT_ANSWER_TYPE, questionText: 'Add PPE' });
    if (!result) return;
    this.setPpe([...this.ppe(), ...splitNames(String(result.value ?? ''))]);
    this.unsavedChanges.set(true);
  }

  protected async addImages(): Promise<void> {
    const result = await this.editInfo({
      answerType: Configuration.ADD_IMAGE_ANSWER_TYPE,
      questionText: 'Images',
    });
    const added = result?.attachments;
    if (added) this.change({ tempAttachments: [...(this.hazard().tempAttachments ?? []), ...added] });
  }

  protected async chooseRating({ field, header, subHeader, names }: (typeof this.ratings)[number]): Promise<void> {
    const items = names.map((label, index) => ({
      label,
      value: index + 1,
      imageFallbackText: String(index + 1),
      imageFallbackStyles: riskLevelStyle(index + 1),
      selected: this.hazard()[field] === index + 1,
    }));
    const chosen = await this.menuSheet.choose(header, items, { componentProps: { subHeader } });
    if (chosen) this.hazard.update(hazard => ({ ...hazard, [field]: chosen.value }));
  }

  protected removeCategory(category: string): void {
    this.hazard.update(hazard => ({
      ...hazard,
      correctAnswer: this.categories()
        .filter(other => other !== category)
        .join('|'),
    }));
  }

  protected togglePpe(name: string): void {
    const ppe = this.ppe();
    this.setPpe(ppe.includes(name) ? ppe.filter(other => other !== name) : [...ppe, name]);
  }

  protected async viewImage(item: AttachmentDisplayItem): Promise<void> {
    if (await this.pictureModals.view(item.value, item.name, this.readOnly())) this.deleteAttachment(item);
  }

  /** A photo that is on the server stays beside the marked-up one. */
  protected async editPhoto(item: AttachmentDisplayItem): Promise<void> {
    const edit = await this.pictureModals.edit(item.value);
    if (!edit) return;
    const former = this.hazard().tempAttachments ?? [];
    const sourceType = 'sourceType' in item.file ? item.file.sourceType : undefined;
    const edited = { value: edit.newImg, sourceType, tempId: newTempId() };
    this.change({ tempAttachments: [...former.filter(file => file !== item.file), edited] });
  }

  protected cancel(): void {
    void this.navController.navigateBack('/hazard-board');
  }

  /** The page stays until the hazard is saved, so that nothing is lost when that fails. */
  protected async saveHazard(): Promise<void> {
    const state = this.store.getState();
    if (!state.networkStatus) {
      void this.popUpService.showAlert({
        header: 'No Network connection',
        subHeader: 'A network connection is required to save a hazard.',
        message: 'If you wish to save your changes, please connect and try again.',
        buttons: ['OK'],
      });
      return;
    }
    if (!state.hazardState.hazardBoard) {
      this.appActions.showAlertMessage(...NO_BOARD);
      return;
    }
    const staff = await StaffModel.getStaffPinSigning(
      editionOf(state) === 'ostrel',
      this.modals,
      state.staffState.staffList,
      state.userState.user?.staffId,
    );
    if (!staff || this.isSaving()) return;
    // another try makes no second one
    this.hazard.update(({ sentAs = [], ...hazard }) => ({ ...hazard, sentAs: [...sentAs, hazard.answerText!] }));
    this.hazardActions.hazardAnswerSave(staff, this.hazard());
    if (!(await this.isHazardSaved())) return;
    this.unsavedChanges.set(false);
    this.cancel();
  }

  private isHazardSaved(): Promise<boolean> {
    return isSaved(this.store.select(({ hazardState }) => hazardState.hazardSave));
  }

  /** Once, at the opening: a save of an earlier visit ends meanwhile. */
  private hazardToEdit(): Hazard {
    const { globalConstant, hazardState, userState } = this.store.getState();
    const { editedHazard, hazardBoard } = hazardState;
    // one that was changed before may not have reached the server yet
    if (editedHazard?.answerId) return { opened: editedHazard, ...editedHazard };
    return (
      editedHazard ??
      HazardUtil.createHazard(userState.user?.staffId, globalConstant?.hazardBoardQuestionId ?? 0, hazardBoard)
    );
  }

  private async editInfo(params: EditFieldParams) {
    if (!this.connectionCheck.mayEdit()) return undefined;
    if (this.readOnly()) return this.refuse('Not Editable', 'You do not have permission to edit this Hazard.');
    return this.answerPopup.edit({ disablePicture: true, ...params }, { backdropDismiss: false });
  }

  private refuse(header: string, message: string): undefined {
    void this.popUpService.showAlert({ header, message, buttons: ['OK'] });
  }

  private change(changes: Partial<Hazard>): void {
    this.hazard.update(hazard => ({ ...hazard, ...changes }));
    this.unsavedChanges.set(true);
  }

  /** The standard equipment comes first, in its own order. */
  private setPpe(names: string[]): void {
    const chosen = new Set(names);
    const custom = [...chosen].filter(name => !isStandardPpe(name));
    const unitName = [...standardPpe.filter(name => chosen.has(name)), ...custom].join('|');
    this.hazard.update(hazard => ({ ...hazard, unitName }));
  }

  private deleteAttachment({ file }: AttachmentDisplayItem): void {
    this.change({ attachmentToDelete: [...(this.hazard().attachmentToDelete ?? []), file] });
  }
}

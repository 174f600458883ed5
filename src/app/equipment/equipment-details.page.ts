import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { finalize, from, type Observable } from 'rxjs';
import { findEquipment } from '../forms/engine/display-values';
import { FormActions } from '../forms/engine/form-actions';
import { BrowserService } from '../services/browser-service';
import { Confirmation } from '../services/confirmation';
import { PopUpService } from '../services/pop-up-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { whileSignedIn } from '../store/while-signed-in';
import { TaskEditors } from '../tasks/task-editors';
import { NoRowsComponent } from '../ui/no-rows.component';
import { openedWith } from '../ui/opened-with';
import { DetailsTabComponent } from './details-tab.component';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import { EquipmentDetailsHeaderComponent } from './equipment-details-header.component';
import { EquipmentDetailsHeaderToolbarComponent } from './equipment-details-header-toolbar.component';
import { EquipmentDetailsMoreOptionsEnum as Option } from './equipment-details-options';
import { EquipmentEditor } from './equipment-editor';
import { EquipmentService } from './equipment-service';
import { EquipmentUtil } from './equipment-util';
import { ResourcesTabComponent } from './resources-tab.component';
import { explainSensorFailure, SensorSetUp } from './sensor-set-up';
import { TasksTabComponent } from './tasks-tab.component';

const PAGE = 'equipment/details';
const NOT_REMOVED =
  'Sorry, this sensor could not be removed automatically. Please contact Support and they can remove it for you';
const PICTURE_HEIGHT = 320;
/** Pulled down that far, the picture has its largest size. */
const LONGEST_PULL = 100;

export const ViewTabsEnum = { details: 0, task: 1, resources: 2 } as const;
export type ViewTabsEnum = (typeof ViewTabsEnum)[keyof typeof ViewTabsEnum];

/** Pages of the editor, by what is edited on them. */
const editorPages: Partial<Record<Option, number>> = {
  [Option.editAllDetails]: 0,
  [Option.editKeyInformation]: 0,
  [Option.rename]: 0,
  [Option.move]: 0,
  [Option.addPhoto]: 1,
  [Option.editOperationalDetails]: 2,
  [Option.assignQrCode]: 3,
};

/** What leads here says on the page's own road. */
interface Request {
  equipment?: Equipment;
  /** A scanned code that is on no item yet. */
  initialQrCode?: string | null;
  showQrAssignButton?: boolean;
}

/** One item of equipment, with all that can be done about it. */
@Component({
  selector: 'app-equipment-details',
  imports: [
    DetailsTabComponent,
    EquipmentDetailsHeaderComponent,
    EquipmentDetailsHeaderToolbarComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    NoRowsComponent,
    ResourcesTabComponent,
    TasksTabComponent,
  ],
  templateUrl: './equipment-details.page.html',
  styleUrl: './equipment-details.page.scss',
})
export class EquipmentDetailsPage {
  private readonly appActions = inject(AppActions);
  private readonly browserService = inject(BrowserService);
  private readonly confirmation = inject(Confirmation);
  private readonly environment = inject(APP_ENVIRONMENT);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentEditor = inject(EquipmentEditor);
  private readonly equipmentService = inject(EquipmentService);
  private readonly formActions = inject(FormActions);
  private readonly navController = inject(NavController);
  private readonly popUpService = inject(PopUpService);
  private readonly sensorSetUp = inject(SensorSetUp);
  private readonly store = inject(AppStore);
  private readonly taskEditors = inject(TaskEditors);

  protected readonly tabs = ViewTabsEnum;
  protected readonly selectedTab = signal<ViewTabsEnum>(ViewTabsEnum.details);
  protected readonly editAllDetails = Option.editAllDetails;
  protected readonly useMiles = toSignal(from(inject(LocalSettingsService).getUseMilesInsteadOfKilometresSettings()));
  protected readonly isFoodSafetyEdition = editionOf(this.store.getState()) === 'ostrel';

  /** Another item may be opened while the page stands; who comes back to it from a form asks for nothing. */
  private readonly request = openedWith<Request>();
  protected readonly codeToAssign = computed(() => {
    const { initialQrCode, showQrAssignButton } = this.request();
    return showQrAssignButton ? initialQrCode : null;
  });

  private readonly equipmentState = this.store.selectSignal(state => state.equipmentState);
  /**
   * As the list has it until it has been loaded, and while it is loaded anew. What is loaded or saved of another item is
   * not for this page.
   */
  private readonly record = linkedSignal<{ plantId: number; found?: Equipment }, Equipment | undefined>({
    source: () => {
      const { editedEquipment, equipment } = this.equipmentState();
      const plantId = this.request().equipment?.plantId ?? 0;
      const isEdited = editedEquipment?.plantId === plantId;
      return { plantId, found: isEdited ? editedEquipment : findEquipment(equipment, plantId) };
    },
    computation: ({ plantId, found }, former) =>
      found ?? (former?.source.plantId === plantId ? former.value : undefined),
  });
  protected readonly isMissing = computed(() => this.equipmentState().isEditedEquipmentMissing);
  protected readonly equipment = computed(() => {
    const record = this.record();
    return record && this.equipmentService.prepareEquipmentForDisplay(record);
  });
  protected readonly canEditFullEquipment = computed(() => {
    const { user, userFeatures } = this.store.getState().userState;
    const record = this.record();
    return !!record && (record.createdByUserId === user?.userId || userFeatures.editEquipment);
  });
  private readonly categories = this.store.selectSignal(state => state.equipmentState.equipmentCategories);
  private readonly forms = this.store.selectSignal(state => state.formState.availableForms);
  protected readonly equipmentQuickAccess = computed(() =>
    EquipmentUtil.getQuickAccessOptions(this.record()!, this.categories() ?? [], this.forms() ?? []),
  );

  protected readonly isSaving = signal(false);
  private isShown = false;
  private wasLeft = false;
  private readonly content = viewChild.required(IonContent, { read: ElementRef<HTMLIonContentElement> });
  private readonly toolbar = viewChild.required('toolbar', { read: ElementRef<HTMLElement> });
  private readonly header = viewChild('header', { read: ElementRef<HTMLElement> });

  constructor() {
    afterNextRender(async () => {
      const scroller = await this.content().nativeElement.getScrollElement();
      scroller.addEventListener('scroll', () => this.handleScroll(scroller.scrollTop), { passive: true });
    });
  }

  ionViewWillEnter(): void {
    this.isShown = true;
    // a form about the item may have changed it; whoever opens the page has asked for it already
    if (this.wasLeft) this.reload();
    this.appActions.setCurrentPage(PAGE);
  }

  ionViewWillLeave(): void {
    this.isShown = false;
    this.wasLeft = true;
  }

  protected async close(): Promise<void> {
    if (!(await this.navController.pop())) await this.navController.navigateBack('equipment');
  }

  protected reload(): void {
    const { equipment } = this.request();
    if (equipment) this.equipmentActions.editEquipment(equipment);
  }

  protected segmentChanged(tab: ViewTabsEnum): void {
    this.selectedTab.set(tab);
  }

  protected actionItemSelected(option: Option): void {
    const record = this.record()!;
    const editorPage = editorPages[option];
    if (editorPage !== undefined) {
      const isRestricted = option !== Option.editAllDetails;
      return void this.equipmentEditor.openEquipmentPage(record, null, editorPage, isRestricted);
    }
    switch (option) {
      case Option.createNewTask:
        return void this.taskEditors.openAddEditTaskPage(null, record.plantId);
      case Option.formLibrary:
        return this.navigateToAddHoc();
      case Option.addSensor:
        return void this.sensorSetUp.addSensor(record);
      case Option.removeSensor:
        return void this.presentDeleteConfirm();
      case Option.sensorTroubleshooting:
        return this.openTroubleshooting();
    }
  }

  /** Starts a form about the item. */
  protected quickAccessItemSelected(initialFormId: number): void {
    if (!initialFormId) return;
    this.formActions.startFormWithOptions({
      initialFormId,
      previousPage: PAGE,
      associatedParentTypeId: Configuration.EQUIPMENT_PARENT_TYPE_ID,
      associatedParentId: this.record()!.plantId,
      omitEditExistingFormOption: true,
    });
  }

  protected openTroubleshooting(): void {
    this.browserService.openUrl(this.environment.sensorHelpUrl);
  }

  protected assignQRCodeToEquipment(linkingCode: string): void {
    this.save(
      this.equipmentService.changeEquipmentItem({ plantId: this.record()!.plantId, linkingCode }),
      () => this.showAlert('Assignment Failed', 'Failed to assign QR code to equipment. Please try again.'),
      () => {
        const message = `Assigned QR Code ${linkingCode} successfully!`;
        void this.popUpService.showToast({ message, position: 'bottom' }, 4000);
        if (this.isShown) void this.close();
      },
    );
  }

  /** Fades the picture out and the toolbar in. Only these two are drawn anew. */
  private handleScroll(scrollTop: number): void {
    const toolbar = this.toolbar().nativeElement;
    const faded = Math.min(Math.max(scrollTop / (PICTURE_HEIGHT - toolbar.offsetHeight), 0), 1);
    const pulled = Math.min(Math.max(-scrollTop / LONGEST_PULL, 0), 1);
    toolbar.classList.toggle('solid', faded === 1);
    for (const element of [toolbar, this.header()?.nativeElement]) {
      element?.style.setProperty('--faded', String(faded));
      element?.style.setProperty('--pulled', String(pulled));
    }
  }

  private navigateToAddHoc(): void {
    this.appActions.setPreviousPage(PAGE);
    const state = {
      associatedParentTypeId: Configuration.EQUIPMENT_PARENT_TYPE_ID,
      associatedParentId: this.record()!.plantId,
    };
    void this.navController.navigateForward('ad-hoc', { state });
  }

  private async presentDeleteConfirm(): Promise<void> {
    const record = this.record()!;
    if (!(await this.confirmation.ask('Confirm', 'Are you sure you want to remove this sensor?', 'Yes', 'No'))) return;
    this.save(
      this.equipmentService.removeSensor(record),
      failure => this.showAlert('Error', explainSensorFailure(failure, NOT_REMOVED)),
      ({ sensorId }) => {
        if (sensorId) this.showAlert('Not removed', `This equipment has another sensor by now: ${sensorId}`);
      },
    );
  }

  /** One at a time. No reply, as in a maintenance window, is a failure. */
  private save(
    saved$: Observable<Equipment | null>,
    onFailure: (failure?: unknown) => void,
    onSaved: (saved: Equipment) => void,
  ): void {
    if (this.isSaving()) return;
    this.isSaving.set(true);
    this.appActions.showLoading();
    saved$
      .pipe(
        whileSignedIn(this.store),
        finalize(() => {
          this.isSaving.set(false);
          this.appActions.hideLoading();
        }),
      )
      .subscribe({
        next: saved => {
          if (!saved) return onFailure();
          this.equipmentActions.equipmentSavedOrLoadedDispatch(saved);
          onSaved(saved);
        },
        error: onFailure,
      });
  }

  private showAlert(header: string, message: string): void {
    void this.popUpService.showAlert({ header, message, backdropDismiss: false, buttons: ['OK'] });
  }
}

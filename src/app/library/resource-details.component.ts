import { formatDate } from '@angular/common';
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { firstValueFrom } from 'rxjs';
import { StaffModel } from '../people/staff-model';
import { StaffService } from '../people/staff-service';
import { AttachmentTypeEnum } from '../services/attachment';
import { BrowserService } from '../services/browser-service';
import { Logger, LogLevel } from '../services/logger';
import { Modals } from '../services/modals';
import { PopUpService } from '../services/pop-up-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { AttachmentUtil } from '../ui/attachment-util';
import { openedWith } from '../ui/opened-with';
import { ApprovalBadgeComponent } from './approval-badge.component';
import { FavouriteResources } from './favourite-resources';
import { isWebAddress, type Resource, RESOURCE_NOT_FOUND } from './resource';
import { ResourceActions } from './resource-actions';

interface Kind {
  icon: string;
  /** What its files are called in short. */
  label?: string;
  /** On the button that opens it. */
  action?: string;
  isLink?: boolean;
}

const kinds: Record<AttachmentTypeEnum, Kind> = {
  [AttachmentTypeEnum.url]: { icon: 'link', action: 'Visit URL', isLink: true },
  [AttachmentTypeEnum.pdf]: { icon: 'picture_as_pdf', label: 'PDF', action: 'View file' },
  [AttachmentTypeEnum.video]: { icon: 'smart_display', label: 'MOV', action: 'View file' },
  [AttachmentTypeEnum.image]: { icon: 'image', label: 'IMG', action: 'View file' },
  [AttachmentTypeEnum.unknown]: { icon: 'draft' },
};

/** Where the user came from, on the page's own road: a playlist, or a record such as a task that asked for the resource. */
interface Request {
  playlistResource?: Resource;
  sourceId?: number;
  sourceTypeId?: number;
}

/** The selected resource: what it is, the way to its file or page, and the proof that it has been read. */
@Component({
  selector: 'resource-details',
  imports: [
    ApprovalBadgeComponent,
    IonBackButton,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonSkeletonText,
    IonTitle,
    IonToolbar,
  ],
  templateUrl: './resource-details.component.html',
  styleUrl: './resource-details.component.scss',
})
export class ResourceDetailsComponent {
  private readonly appActions = inject(AppActions);
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly browserService = inject(BrowserService);
  private readonly modalController = inject(ModalController);
  private readonly modals = inject(Modals);
  private readonly popUpService = inject(PopUpService);
  private readonly resourceActions = inject(ResourceActions);
  private readonly staffService = inject(StaffService);
  private readonly store = inject(AppStore);
  protected readonly favourites = inject(FavouriteResources);

  /** Over another page, which a close button leads back to. */
  readonly useAsModal = input(false);

  private readonly request = openedWith<Request>();
  protected readonly certificateTypeId = Configuration.CERTIFICATE_AND_PERMIT_RESOURCE_TYPE_ID;

  protected readonly selectedResource = this.store.selectSignal(state => state.resourceState.selectedResource);
  private readonly file = computed(() => this.selectedResource()?.attachments?.[0]);
  private readonly type = computed(() => {
    const file = this.file();
    if (file) return this.attachmentUtil.getAttachmentType(file);
    return this.selectedResource()?.url ? AttachmentTypeEnum.url : AttachmentTypeEnum.unknown;
  });
  protected readonly kind = computed((): Kind => {
    const kind = kinds[this.type()];
    // a file of any other type can be opened, too
    return this.file() ? { action: 'View file', ...kind } : kind;
  });
  /** There was no news of the files. */
  protected readonly isFileMissing = computed(
    () => this.selectedResource()?.attachments === null && !this.selectedResource()!.url,
  );
  protected readonly fileDescription = computed(() => {
    const file = this.file();
    return file && [this.kind().label ?? 'File', AttachmentUtil.formatBytes(file.size)].filter(Boolean).join(' • ');
  });

  private readonly networkStatus = this.store.selectSignal(state => state.networkStatus);
  private readonly preventImageOpen = linkedSignal({ source: this.file, computation: () => false });
  protected readonly preview = computed(() => {
    const file = this.file();
    const isShown =
      file && this.networkStatus() && !this.preventImageOpen() && this.attachmentUtil.shouldPreviewAttachment(file);
    return isShown ? this.attachmentUtil.getAttachmentPreview(file) : undefined;
  });

  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  protected readonly rows = computed(() => {
    const resource = this.selectedResource()!;
    const { whenLastModified, lastModifiedByUserId, whenCreated, createdByUserId } = resource;
    const [when, userId] = whenLastModified ? [whenLastModified, lastModifiedByUserId] : [whenCreated, createdByUserId];
    const editor = userId ? this.staffList()?.find(staff => staff.userId === userId) : undefined;
    const crumbs = this.attachmentUtil.buildBreadcrumbs(resource);
    const rows = [
      { title: 'Location', value: crumbs.map(({ name }) => name).join(' \\ ') },
      { title: 'ID Number', value: resource.certificateNumber },
      { title: 'File type & size', value: this.fileDescription() },
      { title: 'Expiry date', value: dayOf(resource.expiryDate) },
      { title: 'Issue date', value: dayOf(resource.issueDate) },
      { title: 'Description', value: resource.description },
      {
        title: 'Last updated',
        value: [dayOf(when), editor && `by ${StaffModel.displayName(editor)}`].filter(Boolean).join(' '),
      },
    ];
    return rows.filter(({ value }) => value);
  });
  protected readonly isFavourite = computed(() => this.favourites.ids().has(this.selectedResource()!.resourceId));
  protected readonly favouriteIcon = computed(() => `assets/icon/mdi/favorite${this.isFavourite() ? '-fill' : ''}.svg`);

  private readonly openedResourceId = signal<number | null>(null);
  /** Until the user has opened what there is to open. */
  protected readonly completeButtonIsLocked = computed(
    () =>
      this.selectedResource()?.resourceId !== this.openedResourceId() &&
      (!this.selectedResource()?.attachments || !!this.kind().action),
  );
  protected readonly isCompleting = signal(false);
  protected readonly resourceComplete = signal(false);

  constructor() {
    void this.favourites.load();
  }

  protected reload(resource: Resource): void {
    this.resourceActions.selectResource(resource);
  }

  protected fileNotAvailable(): void {
    this.preventImageOpen.set(true);
  }

  protected async closeModal(): Promise<void> {
    await this.modalController.dismiss();
  }

  protected async openAttachment(): Promise<void> {
    if (!this.isOnline()) return;
    const file = this.file();
    if (!file) return this.openUrl(this.selectedResource()!.url!);
    if (await this.attachmentUtil.showFileSizeWarningIfNeeded(file)) {
      this.openUrl(this.attachmentUtil.getAttachmentPreview(file));
    }
  }

  /** Whoever completes a resource signs for it as for an answer. */
  protected async completeResource({ resourceId, name, description }: Resource): Promise<void> {
    if (this.isCompleting() || !this.isOnline()) return;
    this.isCompleting.set(true);
    try {
      const state = this.store.getState();
      const { user } = state.userState;
      const isPinRequired = editionOf(state) === 'ostrel';
      const staff = await StaffModel.getStaffPinSigning(isPinRequired, this.modals, this.staffList(), user?.staffId);
      if (!staff) return;
      const { playlistResource, sourceId, sourceTypeId } = this.useAsModal() ? {} : this.request();
      const training = await firstValueFrom(
        this.staffService.addStaffTraining(
          staff.staffId,
          resourceId,
          playlistResource?.resourceId,
          sourceId,
          sourceTypeId,
        ),
      );
      if (!training) throw new Error('The server did not save the training');
      this.resourceComplete.set(true);
      const message = `Congratulations, ${description || name} has been added to your training`;
      void this.popUpService.showToast({ message, position: 'top' }, 3000);
    } catch (error) {
      Logger.log(
        LogLevel.ERROR,
        'resource-details.component',
        'completeResource',
        'Error marking resource as completed:',
        error,
      );
      this.appActions.showAlertMessage(`${name} could not be marked as complete. Please try again.`);
    } finally {
      this.isCompleting.set(false);
    }
  }

  private openUrl(url: string): void {
    if (!this.isOnline()) return;
    if (!isWebAddress(url)) return void this.popUpService.showAlert({ ...RESOURCE_NOT_FOUND, buttons: ['OK'] });
    this.openedResourceId.set(this.selectedResource()!.resourceId);
    this.browserService.open(url.trim());
  }

  /** Says so when the device is not. */
  private isOnline(): boolean {
    const isOnline = this.networkStatus();
    if (!isOnline) {
      void this.popUpService.showAlert({
        header: 'No Network',
        message: 'You cannot view this without a network connection. Please connect to continue.',
        backdropDismiss: false,
        buttons: ['Ok'],
      });
    }
    return isOnline;
  }
}

const dayOf = (date: Resource['expiryDate']) => date && formatDate(date, 'd MMMM yyyy', 'en-US');

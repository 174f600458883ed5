/*
 * Lets the user take, choose, drop, view and delete the photo of an item. Whichever way a picture
 * comes in, it is prepared by EquipmentImageCaptureService and written into the control
 * "attachments", which holds a single photo or null here. The preview is derived from that
 * control, so nothing else has to be updated after a change. Dragging is handled only outside the
 * native app.
 */
import {
  Component,
  computed,
  inject,
  Injector,
  type OnInit,
  type Signal,
  signal,
  type TemplateRef,
} from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { ActionSheet } from '../../services/action-sheet';
import { type Attachment, uploadAddress } from '../../services/attachment';
import type { CapturedImage } from '../../services/file-service';
import { followForm } from '../../ui/follow-form';
import { MenuSheet } from '../../ui/menu-sheet';
import { PictureModals } from '../../ui/picture-modals';
import { EquipmentImageCaptureService, PhotoSource } from '../equipment-image-capture-service';
import { EquipmentSection } from './equipment-section';

/** Either on the server or still to be uploaded. */
export type EquipmentPhoto = Attachment | CapturedImage | null;

/**
 * Tells the two kinds apart by the property displayUrl, and narrows the type for the callers; null
 * gives false.
 */
export const isCaptured = (photo: EquipmentPhoto): photo is CapturedImage => !!photo && 'displayUrl' in photo;

/** The one photo of an item. */
@Component({
  selector: 'equipment-photo',
  imports: [IonButton, IonIcon],
  templateUrl: './equipment-photo.component.html',
  styleUrls: ['../../tasks/task-editor.scss', './equipment-section.scss', './equipment-photo.component.scss'],
})
export class EquipmentPhotoComponent extends EquipmentSection implements OnInit {
  private readonly actionSheet = inject(ActionSheet);
  private readonly imageCaptureService = inject(EquipmentImageCaptureService);
  private readonly injector = inject(Injector);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modalController = inject(ModalController);
  private readonly pictureModals = inject(PictureModals);

  protected readonly isNativePlatform = Capacitor.isNativePlatform();
  protected readonly isDragging = signal(false);
  private photo!: Signal<EquipmentPhoto>;
  /**
   * A captured photo already has an address that can be displayed, while one from the server needs
   * its address built from the file name. Null means that there is nothing to show, and the drag
   * handlers use that to decide whether a picture may be dropped.
   */
  protected readonly selectedImagePreview = computed(() => {
    const photo = this.photo();
    if (isCaptured(photo)) return photo.displayUrl;
    return photo?.fileName ? uploadAddress(photo.fileName) : null;
  });

  ngOnInit(): void {
    const { attachments } = this.formGroup().controls;
    this.photo = followForm(attachments, () => attachments.value, this.injector);
  }

  protected viewPhoto(): void {
    // May be called only while there is a preview, as the assertion hides a null from the
    // compiler.
    void this.pictureModals.view(this.selectedImagePreview()!, null, true);
  }

  protected async choosePhoto(): Promise<void> {
    // Only the native app asks for the source; in the browser it is the photo library at once.
    // Leaving the action sheet without a choice gives undefined, and nothing happens.
    const source = this.isNativePlatform ? await this.chooseSource() : PhotoSource.Photos;
    if (source) this.take(await this.imageCaptureService.captureImage(source));
  }

  protected deleteCurrentImage(): void {
    this.set(null);
  }

  protected dragOver(event: DragEvent): void {
    if (this.isNativePlatform) return;
    // Without this the browser would not allow a drop here.
    event.preventDefault();
    // The highlight appears only while there is no photo, matching the check in drop.
    this.isDragging.set(!this.selectedImagePreview());
  }

  protected async drop(event: DragEvent): Promise<void> {
    if (this.isNativePlatform) return;
    // Also needed when the file is then ignored, or the browser would open it in place of the app.
    event.preventDefault();
    this.isDragging.set(false);
    // Just the first of several files counts; a drag without files, such as selected text, leaves
    // this undefined.
    const [file] = event.dataTransfer?.files ?? [];
    if (file && !this.selectedImagePreview()) this.take(await this.imageCaptureService.prepareFile(file));
  }

  protected showTips(tips: TemplateRef<unknown>): void {
    void this.menuSheet.choose('Tips on getting good photos', [], {}, tips);
  }

  protected closeTips(): void {
    void this.modalController.dismiss();
  }

  private chooseSource(): Promise<PhotoSource | undefined> {
    const sources = [
      { text: 'Take Photo', data: PhotoSource.Camera },
      { text: 'Choose from Library', data: PhotoSource.Photos },
    ];
    return this.actionSheet.choose(sources, 'Select Image Source');
  }

  private take(photo: CapturedImage | null): void {
    // Null means that no picture came about, so the present photo stays; deleting goes through set
    // directly.
    if (photo) this.set(photo);
  }

  private set(photo: EquipmentPhoto): void {
    const { attachments } = this.formGroup().controls;
    attachments.setValue(photo);
    // setValue alone leaves a control pristine, so the change has to be marked by hand.
    attachments.markAsDirty();
  }
}

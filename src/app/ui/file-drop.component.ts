import { Component, DestroyRef, inject, input, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { CameraUtil, type PreparedFile } from '../services/camera-util';
import { PopUpService } from '../services/pop-up-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { AttachmentUtil } from './attachment-util';

/** Collects pictures, videos and PDF files in a browser; uploading them is up to the caller. */
@Component({
  selector: 'app-file-drop',
  imports: [IonButton, IonContent, IonFooter, IonIcon, IonProgressBar, IonToolbar],
  templateUrl: './file-drop.component.html',
  styleUrl: './file-drop.component.scss',
  host: {
    // a file that misses the area would open in place of the app
    '(document:dragover)': 'dragOver($event)',
    '(document:dragleave)': 'isDraggedOver.set(false)',
    '(document:drop)': 'drop($event)',
  },
})
export class FileDropComponent {
  readonly isFromAnswer = input(false);

  private readonly ownModal = inject(IonModalToken);
  private readonly popUpService = inject(PopUpService);
  protected readonly ACCEPTED_FILE_TYPES = Configuration.ACCEPTED_FILE_TYPES;
  protected readonly maxFileSizeMb =
    inject(AppStore).getState().organisationState?.maxUploadSizeMb || Configuration.DEFAULT_MAX_FILE_SIZE;
  private readonly maxFileSize = AttachmentUtil.megabytesToBytes(this.maxFileSizeMb);
  protected readonly files = signal<PreparedFile[]>([]);
  /** Chosen, but not in the list yet. */
  protected readonly waiting = signal(0);
  protected readonly isDraggedOver = signal(false);
  private returned: PreparedFile[] = [];

  constructor() {
    inject(DestroyRef).onDestroy(() =>
      this.files()
        .filter(file => !this.returned.includes(file))
        .forEach(release),
    );
  }

  protected readonly formatBytes = AttachmentUtil.formatBytes;
  protected readonly isTooLarge = ({ size }: File) => size > this.maxFileSize;

  protected iconOf({ nonPicture, type }: PreparedFile): string {
    return nonPicture ? 'picture_as_pdf' : type.startsWith('video/') ? 'movie' : 'image';
  }

  protected dragOver(event: DragEvent): void {
    event.preventDefault();
    this.isDraggedOver.set(true);
  }

  protected drop(event: DragEvent): void {
    event.preventDefault();
    this.isDraggedOver.set(false);
    void this.onFileDropped([...event.dataTransfer!.files]);
  }

  protected fileBrowseHandler(picker: HTMLInputElement): void {
    void this.onFileDropped([...picker.files!]);
    // the same file can be chosen again
    picker.value = '';
  }

  protected deleteFile(file: PreparedFile): void {
    this.files.update(files => files.filter(other => other !== file));
    release(file);
  }

  /** Returns the files that are small enough. */
  protected save(): void {
    this.returned = this.files().filter(file => !this.isTooLarge(file));
    void this.ownModal.dismiss(this.returned);
  }

  protected close(): void {
    void this.ownModal.dismiss();
  }

  private async onFileDropped(files: File[]): Promise<void> {
    const accepted = files.filter(({ type }) => Configuration.ACCEPTED_FILE_TYPES.split(',').includes(type));
    if (accepted.length < files.length) {
      void this.popUpService.showAlert({
        header: 'Unsupported Format',
        message: 'Only images, videos, and PDFs are supported.',
        buttons: ['OK'],
      });
    }
    this.waiting.update(count => count + accepted.length);
    for (const file of accepted) {
      const prepared = await CameraUtil.prepareFilesList([file]);
      this.files.update(files => [...files, ...prepared]);
      this.waiting.update(count => count - 1);
    }
  }
}

const release = ({ objectUrl }: PreparedFile) => URL.revokeObjectURL(objectUrl);

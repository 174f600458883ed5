import { Component, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { AttachmentDisplayItem } from '../engine/answer-files';

/** The pictures of an answer, and the names of its other files. */
@Component({
  selector: 'app-common-answer-photo-grid',
  imports: [IonIcon],
  template: `
    @for (item of photoArray(); track item.value) {
      @if (item.nonPicture) {
        <span class="file"><ion-icon src="assets/icon/mdi/attach_file.svg" aria-hidden="true" />{{ item.name }}</span>
      } @else {
        <button type="button" [attr.aria-label]="item.name || 'Photo'" (click)="viewPhoto.emit(item)">
          @if (unavailable().has(item.value)) {
            <ion-icon src="assets/icon/mdi/cloud_off.svg" aria-hidden="true" />
          } @else {
            <img alt="" loading="lazy" [src]="item.value" (error)="markUnavailable(item)" />
          }
        </button>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 8px;
    }
    button {
      display: grid;
      width: calc(96px * var(--zoom-scale, 1));
      height: calc(96px * var(--zoom-scale, 1));
      padding: 0;
      overflow: hidden;
      border: 1px solid var(--app-line);
      border-radius: 12px;
      background: var(--ion-background-color);
      color: var(--app-muted);
      font-size: 1.75rem;
      place-items: center;
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
    .file {
      display: flex;
      align-items: center;
      gap: 6px;
      min-height: 36px;
      padding: 0 12px 0 8px;
      border: 1px solid var(--app-line);
      border-radius: 18px;
      font-size: 0.9375rem;
      overflow-wrap: anywhere;
    }
    .file ion-icon {
      flex: none;
      color: var(--app-muted);
      font-size: 1.25rem;
    }
  `,
})
export class CommonAnswerPhotoGridComponent {
  readonly photoArray = input.required<readonly AttachmentDisplayItem[]>();
  readonly viewPhoto = output<AttachmentDisplayItem>();

  /** By their addresses, the pictures that cannot be loaded, as without a network. */
  protected readonly unavailable = signal<ReadonlySet<string>>(new Set());

  protected markUnavailable({ value }: AttachmentDisplayItem): void {
    this.unavailable.update(addresses => new Set(addresses).add(value));
  }
}

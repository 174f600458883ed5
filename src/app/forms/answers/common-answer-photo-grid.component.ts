import { booleanAttribute, Component, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { AttachmentDisplayItem } from '../engine/answer-files';

/** The pictures of an answer, and the names of its other files. */
@Component({
  selector: 'app-common-answer-photo-grid',
  imports: [IonIcon],
  template: `
    @for (item of photoArray(); track item.value) {
      @if (item.nonPicture) {
        <button type="button" class="file" (click)="openInBrowser.emit(item.value)">
          <ion-icon src="assets/icon/mdi/attach_file.svg" aria-hidden="true" />{{ item.name }}
        </button>
      } @else {
        <div class="tile">
          <button type="button" class="picture" [attr.aria-label]="item.name || 'Photo'" (click)="viewPhoto.emit(item)">
            @if (unavailable().has(item.value)) {
              <ion-icon src="assets/icon/mdi/cloud_off.svg" aria-hidden="true" />
            } @else {
              <img alt="" loading="lazy" [src]="item.value" (error)="markUnavailable(item)" />
            }
          </button>
          @if (!hideBrushIcon() && !unavailable().has(item.value)) {
            <button type="button" class="brush" aria-label="Draw on the photo" (click)="editPhoto.emit(item)">
              <ion-icon src="assets/icon/mdi/brush.svg" aria-hidden="true" />
            </button>
          }
        </div>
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
    :host:empty {
      display: none;
    }
    button {
      border: 1px solid var(--app-line);
      color: inherit;
      font: inherit;
    }
    .tile {
      position: relative;
    }
    .picture {
      display: grid;
      width: calc(96px * var(--zoom-scale, 1));
      height: calc(96px * var(--zoom-scale, 1));
      padding: 0;
      overflow: hidden;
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
    .brush {
      position: absolute;
      right: 0;
      bottom: 0;
      display: grid;
      width: 44px;
      height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: #fff;
      font-size: 1.125rem;
      isolation: isolate;
      place-items: center;
    }
    .brush::before {
      position: absolute;
      z-index: -1;
      width: 32px;
      height: 32px;
      border-radius: 16px;
      background: rgb(0 0 0 / 65%);
      content: '';
    }
    .file {
      display: flex;
      align-items: center;
      gap: 6px;
      min-height: 44px;
      padding: 0 14px 0 10px;
      border-radius: 22px;
      background: var(--app-surface);
      text-align: start;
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
  readonly hideBrushIcon = input(false, { transform: booleanAttribute });
  readonly openInBrowser = output<string>();
  readonly viewPhoto = output<AttachmentDisplayItem>();
  readonly editPhoto = output<AttachmentDisplayItem>();

  /** By their addresses, the pictures that cannot be loaded, as without a network. */
  protected readonly unavailable = signal<ReadonlySet<string>>(new Set());

  protected markUnavailable({ value }: AttachmentDisplayItem): void {
    this.unavailable.update(addresses => new Set(addresses).add(value));
  }
}

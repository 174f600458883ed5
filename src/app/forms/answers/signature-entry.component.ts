import { afterNextRender, Component, type ElementRef, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AnswerCommonComponent } from './answer-common.component';
import { CommonAnswerFooterComponent } from './common-answer-footer.component';
import { CommonAnswerHeaderComponent } from './common-answer-header.component';

/** Of the question and the main action, with the room around the canvas. */
const BARS_HEIGHT = 190;

/** Takes a signature drawn with a finger, a pen or the mouse, as a PNG in a data URL. */
@Component({
  selector: 'app-signature-entry',
  imports: [CommonAnswerFooterComponent, CommonAnswerHeaderComponent, IonButton, IonContent],
  template: `
    <app-common-answer-header forceClamp [questionText]="field.questionText" (closeQuestion)="dismiss()" />
    <ion-content>
      <div class="sheet">
        @if (signatureImage(); as image) {
          <img [src]="image" alt="The signature so far" />
        }
        <!-- a quick stroke that the browser took for a swipe would swallow the next tap -->
        <canvas
          #canvas
          aria-label="Draw your signature here"
          [hidden]="signatureImage()"
          (touchstart)="$event.preventDefault()"
          (pointerdown)="handleStart($event)"
          (pointermove)="handleMove($event)"
          (pointerup)="handleEnd($event)"
          (pointerleave)="handleEnd($event)"
        ></canvas>
        @if (!field.readOnly) {
          @if (!signatureImage() && !hasChanged()) {
            <span aria-hidden="true">Sign here</span>
          }
          <ion-button expand="block" fill="outline" (click)="clearCanvas()">Clear</ion-button>
        }
      </div>
    </ion-content>
    @if (!field.readOnly) {
      <app-common-answer-footer disablePicture [disableSave]="!hasChanged()" (saveChanges)="update()" />
    }
  `,
  styleUrl: './signature-entry.component.scss',
})
export class SignatureEntryComponent extends AnswerCommonComponent {
  /** The stored signature, until it is cleared away. */
  protected readonly signatureImage = signal(this.field.fieldData as string | null);

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  /** Where the stroke has come to; null between strokes. */
  private lastPosition: { x: number; y: number } | null = null;

  constructor() {
    super();
    afterNextRender(() => this.initialiseCanvas());
  }

  protected handleStart(event: PointerEvent): void {
    const canvas = this.canvas().nativeElement;
    // a captured finger would never be seen to leave the canvas
    canvas.releasePointerCapture(event.pointerId);
    // the hand that rests on the screen does not write
    if (event.isPrimary && !this.field.readOnly) this.lastPosition = { x: event.offsetX, y: event.offsetY };
  }

  protected handleMove({ isPrimary, offsetX: x, offsetY: y }: PointerEvent): void {
    if (!isPrimary || !this.lastPosition) return;
    // a tap trembles, but does not sign
    if (Math.hypot(x - this.lastPosition.x, y - this.lastPosition.y) < 2) return;
    const context = this.canvas().nativeElement.getContext('2d')!;
    context.beginPath();
    context.moveTo(this.lastPosition.x, this.lastPosition.y);
    context.lineTo(x, y);
    context.stroke();
    this.lastPosition = { x, y };
    this.hasChanged.set(true);
  }

  protected handleEnd({ isPrimary }: PointerEvent): void {
    if (isPrimary) this.lastPosition = null;
  }

  protected clearCanvas(): void {
    this.hasChanged.set(false);
    this.signatureImage.set(null);
    this.initialiseCanvas();
  }

  protected update(): void {
    this.save(this.canvas().nativeElement.toDataURL('image/png'));
  }

  /** Sizes the canvas for the window, which also wipes it. */
  private initialiseCanvas(): void {
    const canvas = this.canvas().nativeElement;
    // twice as wide as high, it has to fit between the bars
    [canvas.width, canvas.height] = canvasSize(Math.min(innerWidth, 2 * (innerHeight - BARS_HEIGHT)));
    Object.assign(canvas.getContext('2d')!, { lineWidth: 4, lineCap: 'round', lineJoin: 'round' });
  }
}

function canvasSize(room: number): [width: number, height: number] {
  if (room > 650) return [600, 300];
  if (room > 550) return [520, 280];
  if (room > 400) return [350, 185];
  if (room > 350) return [320, 160];
  return [room * 0.9, room * 0.45];
}

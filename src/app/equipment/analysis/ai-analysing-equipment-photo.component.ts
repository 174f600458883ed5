import { Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { CapturedImage } from '../../services/file-service';
import { Logger, LogLevel } from '../../services/logger';
import { MenuSheet } from '../../ui/menu-sheet';
import { PhotoSource } from '../equipment-image-capture-service';
import type { InlineImage } from './ai-service';
import { AiUsageLoggingService } from './ai-usage-logging-service';
import { type EquipmentAiResult, EquipmentAiService } from './equipment-ai-service';

/** So long the user sees that it is done. */
const DONE_STATE_DURATION_MS = 1000;

export const AiAnalysisErrorType = { PROCESSING_ERROR: 'processing_error', NO_CONTENT: 'no_content' } as const;
export type AiAnalysisErrorType = (typeof AiAnalysisErrorType)[keyof typeof AiAnalysisErrorType];

/** Shows a photo while the model reads it, and asks the user what to do when it could not. A new photo starts anew. */
@Component({
  selector: 'ai-analysing-equipment-photo',
  imports: [IonIcon],
  template: `
    <figure [class.marked]="state() !== 'idle'">
      <img [src]="pendingImageData().displayUrl" alt="Equipment photo preview" />
      <figcaption aria-live="polite">
        @switch (state()) {
          @case ('analysing') {
            <ion-icon src="assets/icon/mdi/wand_stars.svg" aria-hidden="true" />
            Analysing image...
          }
          @case ('done') {
            <ion-icon src="assets/icon/mdi/check.svg" aria-hidden="true" />
            Analysis is done
          }
        }
      </figcaption>
    </figure>
  `,
  styles: `
    figure {
      margin: 0;
      overflow: hidden;
      border: 2px solid var(--app-line);
      border-radius: 16px;
      background: var(--app-surface);
    }
    .marked {
      border-color: var(--ion-color-primary);
    }
    img {
      display: block;
      width: 100%;
      aspect-ratio: 4 / 3;
      object-fit: cover;
    }
    figcaption {
      display: flex;
      align-items: center;
      min-height: 52px;
      padding: 0 16px;
      gap: 12px;
      font-weight: 600;
    }
    ion-icon {
      color: var(--ion-color-primary);
      font-size: 1.5rem;
    }
  `,
})
export class AiAnalysingEquipmentPhotoComponent {
  private readonly aiUsageLoggingService = inject(AiUsageLoggingService);
  private readonly equipmentAiService = inject(EquipmentAiService);
  private readonly menuSheet = inject(MenuSheet);

  readonly pendingImageData = input.required<CapturedImage>();
  readonly initialCameraSource = input.required<PhotoSource>();
  readonly analysisComplete = output<EquipmentAiResult>();
  readonly analysisCancelled = output();
  readonly tryAnotherPhoto = output();
  readonly enterManually = output<AiAnalysisErrorType>();

  protected readonly state = signal<'idle' | 'analysing' | 'done'>('idle');
  /** While the result is on its way into the form. */
  readonly isButtonsDisabled = computed(() => this.state() === 'done');
  private run?: AbortController;

  constructor() {
    effect(onCleanup => {
      const image = this.pendingImageData();
      onCleanup(() => this.cancelCurrentAnalysis());
      untracked(() => void this.startAnalysis(image));
    });
  }

  /** What the model still answers is of no interest. */
  cancelCurrentAnalysis(): void {
    this.run?.abort();
    this.state.set('idle');
  }

  private async startAnalysis(image: CapturedImage): Promise<void> {
    const { signal } = (this.run = new AbortController());
    this.state.set('analysing');
    const photo = await this.attempt('Failed to prepare image for AI analysis', () => readImage(image));
    if (signal.aborted) return;
    if (!photo) return this.showAnalysisError(AiAnalysisErrorType.PROCESSING_ERROR, signal);

    const result = await this.attempt('AI analysis failed', () => this.equipmentAiService.analyzeEquipmentImage(photo));
    if (signal.aborted) return;
    this.aiUsageLoggingService.logEquipmentAiUsage(this.initialCameraSource(), result?.tokensUsed ?? 0);
    if (!result) return this.showAnalysisError(AiAnalysisErrorType.PROCESSING_ERROR, signal);
    if (!result.hasUsableResults) return this.showAnalysisError(AiAnalysisErrorType.NO_CONTENT, signal);
    this.state.set('done');
    setTimeout(() => signal.aborted || this.analysisComplete.emit(result), DONE_STATE_DURATION_MS);
  }

  private async attempt<Done>(complaint: string, step: () => Promise<Done>): Promise<Done | null> {
    try {
      return await step();
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'ai-analysing-equipment-photo.component', 'startAnalysis', complaint, error);
      return null;
    }
  }

  private async showAnalysisError(error: AiAnalysisErrorType, signal: AbortSignal): Promise<void> {
    this.state.set('idle');
    const photoIcon = this.initialCameraSource() === PhotoSource.Photos ? 'photo_library' : 'photo_camera';
    const choice = await this.menuSheet.choose(
      "We couldn't analyze this photo",
      [
        {
          label: 'Try another photo',
          icon: `assets/icon/mdi/${photoIcon}.svg`,
          act: () => this.tryAnotherPhoto.emit(),
        },
        { label: 'Enter manually', icon: 'assets/icon/mdi/edit_note.svg', act: () => this.enterManually.emit(error) },
        { label: 'Cancel', act: () => this.analysisCancelled.emit() },
      ],
      {
        backdropDismiss: false,
        componentProps: {
          closeButton: false,
          titleButtons: [{ path: 'assets/icon/mdi/error.svg', slot: 'start' }],
          subHeader: 'Something went wrong. This could be due to connection issues or unclear image quality.',
        },
      },
    );
    if (signal.aborted) return;
    if (choice) choice.act();
    else this.analysisCancelled.emit();
  }
}

/** Of a photo on the device, the name tells the type; the web view does not know them all. */
const typesByExtension: Record<string, string | undefined> = {
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  heic: 'image/heic',
  heif: 'image/heif',
};

async function readImage({ displayUrl, content }: CapturedImage): Promise<InlineImage> {
  const picture = await (await fetch(displayUrl)).blob();
  const { CameraUtil } = await import('../../services/camera-util');
  const dataUrl = await CameraUtil.convertBlobToBase64(picture);
  const extension = content.value.slice(content.value.lastIndexOf('.') + 1).toLowerCase();
  return {
    mimeType: (content.type === 'uri' ? typesByExtension[extension] : picture.type) || 'image/jpeg',
    data: dataUrl.slice(dataUrl.indexOf(',') + 1),
  };
}

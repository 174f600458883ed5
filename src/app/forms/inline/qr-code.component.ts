import { Component, computed, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { BarcodeScannerService } from '../../services/barcode-scanner-service';
import { Logger, LogLevel } from '../../services/logger';
import { Configuration } from '../../store/configuration';
import { CardFrameComponent } from './card-frame.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';

/** Takes the text of a code that the camera reads; nothing else answers it. */
@Component({
  selector: 'app-qr-code',
  imports: [CardFrameComponent, CommonInlineFooterComponent, GivenAnswerComponent, IonIcon],
  template: `
    <app-card-frame
      [row]="questionAndAnswer()"
      [active]="active()"
      [answered]="!!questionAndAnswer().answer"
      (click)="scan($event)"
    >
      <app-given-answer [row]="questionAndAnswer()" />
      @if (enableInlineAnswers()) {
        <button type="button" class="outlined" aria-label="Scan">
          <ion-icon [src]="icon()" aria-hidden="true" />
        </button>
        <app-common-inline-footer
          disablePicture
          [answer]="questionAndAnswer().answer"
          [formTypeId]="formTypeId()"
          (changed)="follow($event)"
        />
      }
    </app-card-frame>
  `,
  styleUrl: './outlined-button.scss',
})
export class QrCodeComponent extends InlineCard {
  private readonly scanner = inject(BarcodeScannerService);

  protected readonly icon = computed(() => {
    const isBarcode = this.questionAndAnswer().answerType === Configuration.BARCODE_CODE_ANSWER_TYPE;
    return `assets/icon/mdi/${isBarcode ? 'barcode_scanner' : 'qr_code'}.svg`;
  });

  protected async scan(tap: Event): Promise<void> {
    tap.stopPropagation();
    if (!Capacitor.isNativePlatform()) {
      Logger.log(LogLevel.INFO, 'qr-code.component', 'onClick', 'Scanner not available on web');
      return;
    }
    const announce = this.announcer();
    const value = await this.scanner.scan();
    if (value) announce({ value, attachments: [] });
  }
}

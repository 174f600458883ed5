import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import type { Subscription } from 'rxjs';

/** Below what may open above the modal, above the page. */
const BACK_BUTTON_PRIORITY = 10;

/** For a modal that a tap beside it does not close: the back button and Escape still do. */
@Directive({
  selector: 'ion-modal[closesWithBack]',
  host: { '(willPresent)': 'listen()', '(willDismiss)': 'stop()' },
})
export class ClosesWithBackDirective {
  private readonly modal: HTMLIonModalElement = inject(ElementRef).nativeElement;
  private readonly platform = inject(Platform);
  private backButton?: Subscription;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  protected listen(): void {
    this.backButton = this.platform.backButton.subscribeWithPriority(
      BACK_BUTTON_PRIORITY,
      () => void this.modal.dismiss(),
    );
  }

  protected stop(): void {
    this.backButton?.unsubscribe();
  }
}

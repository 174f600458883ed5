import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';

/** Says on a page that a part of it could not be loaded, beside what is there, and offers to ask for it again. */
@Component({
  selector: 'missing-part',
  imports: [IonButton],
  template: `
    <span>{{ text() }}</span>
    @if (canRetry()) {
      <ion-button
        size="small"
        fill="outline"
        [attr.aria-label]="'Try again: ' + text()"
        [disabled]="isLoading()"
        (click)="retry.emit()"
      >
        Try again
      </ion-button>
    }
  `,
  host: { role: 'alert' },
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 4px 12px;
      padding: 8px 14px;
      border: 1px solid var(--app-late);
      border-radius: var(--app-radius);
      background: var(--app-surface);
      font-weight: 600;
      line-height: 1.3;
    }
    /* beside the button, unless the text is large */
    span {
      flex: 1 1 9rem;
    }
  `,
})
export class MissingPartComponent {
  readonly text = input.required<string>();
  readonly canRetry = input(true);
  readonly isLoading = input(false);
  readonly retry = output();
}

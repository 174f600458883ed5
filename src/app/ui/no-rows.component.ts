import { booleanAttribute, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LoadingSkeletonComponent } from './loading-skeleton.component';

/**
 * What stands where a list has no rows. Nobody is told that there are none before that is known: until then, the outline
 * of a list, or after a failure the offer to try again.
 */
@Component({
  selector: 'no-rows',
  imports: [IonButton, IonIcon, LoadingSkeletonComponent],
  template: `
    @if (isKnown() || !isLoading()) {
      <div [attr.role]="isKnown() ? null : 'alert'">
        @if (icon()) {
          <ion-icon [src]="'assets/icon/mdi/' + icon() + '.svg'" aria-hidden="true" />
        }
        @if (!isKnown()) {
          <p>{{ failure() }}</p>
          <ion-button fill="outline" (click)="retry.emit()">Try again</ion-button>
        } @else {
          @if (heading()) {
            <h3>{{ heading() }}</h3>
          }
          @if (text()) {
            <p>{{ text() }}</p>
          }
          <ng-content />
        }
      </div>
    } @else {
      <loading-skeleton />
    }
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
      max-width: var(--app-column);
      margin: 0 auto;
    }
    div {
      display: grid;
      justify-items: center;
      gap: 4px;
      /* a card brings less */
      padding: var(--no-rows-padding, 40px) 24px;
      color: var(--app-muted);
      line-height: 1.4;
      text-align: center;
    }
    ion-icon {
      margin-bottom: 12px;
      font-size: 4rem;
      opacity: 0.5;
    }
    h3 {
      margin: 0;
      color: var(--ion-text-color);
      font-size: 1.0625rem;
      font-weight: 650;
    }
    p {
      margin: 0;
    }
    ion-button {
      margin-top: 12px;
    }
  `,
})
export class NoRowsComponent {
  /** Whether the app knows what the list holds, from the server or from the device. */
  readonly isKnown = input(false, { transform: booleanAttribute });
  /** While nothing is known. */
  readonly isLoading = input(false, { transform: booleanAttribute });
  /** Of what the list holds, by its file's name. */
  readonly icon = input<string>();
  /** What is said of an empty list. */
  readonly heading = input<string>();
  readonly text = input<string>();
  readonly failure = input('The list could not be loaded.');
  readonly retry = output();
}

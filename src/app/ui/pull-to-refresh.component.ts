import { Component, input, output } from '@angular/core';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { Configuration } from '../store/configuration';

/** Of a list that is asked for again: its own signs show how that goes, so this one leaves at once. */
@Component({
  selector: 'pull-to-refresh',
  imports: [IonRefresher, IonRefresherContent],
  host: { slot: 'fixed' },
  template: `
    <ion-refresher slot="fixed" [disabled]="disabled()" (ionRefresh)="refresh($event.target)">
      <ion-refresher-content pullingText="Pull to refresh" refreshingSpinner="circles" refreshingText="Refreshing..." />
    </ion-refresher>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PullToRefreshComponent {
  readonly disabled = input(false);
  readonly pulled = output();

  protected refresh(refresher: HTMLIonRefresherElement): void {
    this.pulled.emit();
    setTimeout(() => void refresher.complete(), Configuration.PULL_DOWN_REFRESHER_DELAY_MSECS);
  }
}

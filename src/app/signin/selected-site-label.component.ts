import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';

/** The name of the selected site, for page headers. */
@Component({
  selector: 'app-selected-site-label',
  imports: [IonIcon],
  template: `
    @if (site(); as site) {
      <ion-icon src="assets/icon/mdi/location_on.svg" aria-hidden="true" />
      <span>{{ site.name }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 8px;
      padding: 8px 16px;
      background: var(--app-surface);
      border-bottom: 1px solid var(--app-line);
      color: var(--app-muted);
      font-size: 0.875rem;
    }
    :host:empty {
      display: none;
    }
    ion-icon {
      flex: none;
      font-size: 1.125rem;
    }
  `,
})
export class SelectedSiteLabelComponent {
  protected readonly site = inject(AppStore).selectSignal(state => state.siteState.selectedSite);
}

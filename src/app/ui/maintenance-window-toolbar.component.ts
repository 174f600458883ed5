import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AppStore } from '../store/app-store';

/** Says in a page's header that the server is being maintained, as long as it is. */
@Component({
  selector: 'app-maintenance-window-toolbar',
  imports: [IonIcon, IonToolbar],
  template: `
    @if (active()) {
      <ion-toolbar color="danger" role="status" [class.below-another]="preventSafeAreaTop()">
        <div>
          <ion-icon src="assets/icon/mdi/construction.svg" aria-hidden="true" />
          <span>{{ message() || 'System maintenance ongoing!' }}</span>
        </div>
      </ion-toolbar>
    }
  `,
  styles: `
    div {
      display: flex;
      align-items: center;
      gap: 12px;
      padding: 4px 16px;
      font-weight: 600;
    }
    ion-icon {
      flex: none;
      font-size: 1.5rem;
    }
    .below-another {
      padding-top: 0;
    }
  `,
})
export class MaintenanceWindowToolbarComponent {
  /** For pages where another bar stands above this one. */
  readonly preventSafeAreaTop = input(false);

  private readonly store = inject(AppStore);
  protected readonly active = this.store.selectSignal(state => state.inMaintenanceWindow);
  protected readonly message = this.store.selectSignal(state => state.maintenanceWindowMessage);
}

import { Component, inject, input } from '@angular/core';
import { AppStore } from '../store/app-store';
import { RowIconComponent } from './row-icon.component';

/** Says in a page's header that the server is being maintained, as long as it is. */
@Component({
  selector: 'app-maintenance-window-toolbar',
  imports: [RowIconComponent],
  template: `
    @if (active()) {
      <div role="status" [class.below-another]="preventSafeAreaTop()">
        <row-icon name="construction" />
        <span>{{ message() || 'System maintenance ongoing!' }}</span>
      </div>
    }
  `,
  styles: `
    div {
      display: flex;
      align-items: center;
      gap: 12px;
      min-height: 56px;
      box-sizing: border-box;
      padding: calc(4px + var(--ion-safe-area-top)) 16px 4px;
      background: var(--ion-color-danger);
      color: var(--ion-color-danger-contrast);
      font-weight: 600;
    }
    row-icon {
      flex: none;
      font-size: 1.5rem;
    }
    .below-another {
      padding-top: 4px;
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

import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AppStore } from '../store/app-store';

/** The title of a page that the day begins on. While saved forms go up it says so: there it covers nothing. */
@Component({
  selector: 'app-day-title',
  imports: [TranslatePipe],
  template: `
    @if (isUploading()) {
      <span role="status">{{ 'networkService.offlineUploadingToServer' | translate }}</span>
    } @else {
      <ng-content />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    span {
      font-size: min(0.8125rem, 20px);
      font-weight: 500;
    }
  `,
})
export class DayTitleComponent {
  protected readonly isUploading = inject(AppStore).selectSignal(state => state.isUploadShown);
}

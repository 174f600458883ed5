import { Component, computed, input, linkedSignal } from '@angular/core';
import { uploadAddress } from '../services/attachment';
import { RowIconComponent } from '../ui/row-icon.component';
import type { Bulletin } from './bulletin';

/** The picture of whoever has written a message; without one, which way it went. */
@Component({
  selector: 'app-correspondent',
  imports: [RowIconComponent],
  template: `
    @if (picture(); as address) {
      <img loading="lazy" [src]="address" alt="" (error)="picture.set(null)" />
    } @else {
      <row-icon [name]="icon()" />
    }
  `,
  host: { 'aria-hidden': 'true' },
  styles: `
    :host {
      display: grid;
      flex: none;
      place-items: center;
      width: 48px;
      height: 48px;
      overflow: hidden;
      border-radius: 50%;
      background: color-mix(in srgb, var(--ion-text-color) 8%, var(--app-surface));
      color: color-mix(in srgb, var(--ion-text-color) 72%, var(--app-surface));
      font-size: 1.5rem;
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class CorrespondentComponent {
  readonly bulletin = input.required<Bulletin>();

  protected readonly picture = linkedSignal(() => {
    const { sentByUserAvatarPath } = this.bulletin();
    return sentByUserAvatarPath ? uploadAddress(sentByUserAvatarPath) : null;
  });
  protected readonly icon = computed(() => {
    const { groupId, organisationId, sentByLoggedInUser } = this.bulletin();
    if (!organisationId && !groupId) return 'public';
    return sentByLoggedInUser ? 'north_east' : 'south_west';
  });
}

import { Component, computed, input, linkedSignal } from '@angular/core';
import { Configuration } from '../store/configuration';

export interface Pictured {
  firstName: string | null;
  lastName: string | null;
  /** Name of the uploaded file. */
  avatarPath: string | null;
  initials?: string | null;
}

/** A person's picture; their initials while there is none. */
@Component({
  selector: 'app-avatar',
  template: `
    @if (image(); as address) {
      <img [src]="address" alt="" (error)="image.set(null)" />
    } @else {
      {{ initials() }}
    }
  `,
  host: { 'aria-hidden': 'true' },
  styles: `
    :host {
      display: grid;
      flex: none;
      place-items: center;
      width: 40px;
      height: 40px;
      overflow: hidden;
      border-radius: 50%;
      background: rgba(var(--ion-color-primary-rgb), 0.12);
      color: var(--ion-color-primary);
      font-size: min(0.875rem, 17px);
      font-weight: 700;
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class AvatarComponent {
  readonly person = input.required<Pictured>();

  protected readonly image = linkedSignal(() => {
    const { avatarPath } = this.person();
    return avatarPath ? `${Configuration.currentServerUrl}/uploads/${encodeURIComponent(avatarPath)}` : null;
  });
  protected readonly initials = computed(() => {
    const { firstName, lastName, initials } = this.person();
    return initials || `${firstName?.[0] ?? ''}${lastName?.[0] ?? ''}`;
  });
}

import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { Configuration } from '../store/configuration';
import { RowIconComponent } from '../ui/row-icon.component';
import { ApprovalBadgeComponent } from './approval-badge.component';
import { FavouriteResources } from './favourite-resources';
import { iconOfResource, type Resource } from './resource';

/** A resource in a list. */
@Component({
  selector: 'app-resource-item',
  imports: [ApprovalBadgeComponent, DatePipe, RowIconComponent],
  template: `
    <span class="picture"><row-icon [name]="icon()" /></span>
    <span class="name">{{ resource().name }}</span>
    @if (isPlaylistItem()) {
      <small>
        Last Played:
        {{ resource().whenLastPlayedByUser ? (resource().whenLastPlayedByUser | date: 'd MMM yyyy') : 'Never' }}
      </small>
    } @else if (resource().expiryDate || resource().approvalStatus) {
      <small>
        @if (resource().expiryDate) {
          Expiry: {{ resource().expiryDate | date: 'd MMM yyyy' }}
        }
        <app-approval-badge [approvalStatus]="resource().approvalStatus" />
      </small>
    }
    @if (assignedTo()) {
      <small>Assigned to: {{ assignedTo() }}</small>
    }
    @if (leadsFurther()) {
      <row-icon class="arrow" name="chevron_right" />
    }
    @if (isFavourite()) {
      <span class="favourite" role="img" aria-label="Favourite"></span>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      grid-template-columns: 48px 1fr auto;
      align-content: center;
      align-items: center;
      gap: 4px 12px;
      height: 100%;
    }
    .picture {
      display: grid;
      grid-row: span 2;
      width: 48px;
      height: 48px;
      border-radius: 10px;
      background: color-mix(in srgb, var(--ion-color-primary) 12%, transparent);
      color: var(--ion-color-primary);
      font-size: 26px;
      place-items: center;
    }
    .name {
      display: -webkit-box;
      overflow: hidden;
      font-weight: 600;
      line-height: 1.2;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    .name:not(:has(+ small)) {
      grid-row: span 2;
    }
    /* three lines fit into a row */
    .name:has(~ small ~ small) {
      -webkit-line-clamp: 1;
    }
    .picture:has(~ small ~ small) {
      grid-row: span 3;
    }
    small {
      grid-column: 2;
      overflow: hidden;
      color: var(--app-muted);
      font-size: 0.875rem;
      /* a badge is higher than its line */
      line-height: 1.5;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .arrow {
      grid-row: 1 / span 2;
      grid-column: 3;
      color: var(--app-muted);
      font-size: 1.5rem;
    }
    .favourite {
      position: absolute;
      inset-block: 0;
      inset-inline-end: -16px;
      width: 5px;
      background: var(--ion-color-primary);
    }
  `,
})
export class ResourceItemComponent {
  private readonly favourites = inject(FavouriteResources);

  readonly resource = input.required<Resource>();
  readonly showFavoriteIndicator = input(true);

  private readonly type = computed(() => this.resource().resourceTypeId);
  private readonly isFolder = computed(() => this.type() === Configuration.FOLDER_RESOURCE_TYPE_ID);
  private readonly isAlbum = computed(() => this.type() === Configuration.PLAYLIST_ALBUM_RESOURCE_TYPE_ID);
  protected readonly isPlaylistItem = computed(() => this.type() === Configuration.PLAYLIST_ITEM_RESOURCE_TYPE_ID);
  protected readonly leadsFurther = computed(() => this.isFolder() || this.isAlbum());
  protected readonly icon = computed(() => iconOfResource(this.resource()));
  protected readonly assignedTo = computed(() => {
    const { parentTypeId, parentName, userGroup, siteCategory } = this.resource();
    return this.isAlbum() && parentTypeId ? parentName || userGroup || siteCategory : null;
  });
  protected readonly isFavourite = computed(
    () => this.showFavoriteIndicator() && this.favourites.ids().has(this.resource().resourceId),
  );
}

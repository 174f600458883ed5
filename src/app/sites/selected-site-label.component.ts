import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';
import { siteNameOf } from '../ui/site-name.pipe';
import { CheckIn } from './check-in';
import type { Site } from './site';

const findBySiteId = findBy<Site, 'siteId'>('siteId');

/** The name of the selected site, or on a form of the site that this belongs to; hidden without one. */
@Component({
  selector: 'app-selected-site-label',
  imports: [IonIcon],
  template: `
    @if (siteToDisplay(); as site) {
      <ion-icon
        [src]="'assets/icon/mdi/' + (isFromDuplication() ? 'wrong_location' : 'location_on') + '.svg'"
        aria-hidden="true"
      />
      <span>{{ nameOf(site) }}</span>
    }
  `,
  host: { '[class.duplicated]': 'isFromDuplication()', '[class.elsewhere]': 'isElsewhere()' },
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
    :host(.elsewhere) {
      color: var(--app-action);
    }
    :host(.duplicated) {
      background: color-mix(in srgb, var(--app-duplicate) 16%, var(--app-surface));
      color: inherit;
    }
    ion-icon {
      flex: none;
      font-size: 1.125rem;
    }
  `,
})
export class SelectedSiteLabelComponent {
  private readonly store = inject(AppStore);

  readonly duplicatedSiteId = input<number | null>(null);
  readonly isFromDuplication = input(false);
  /** As the form names its site, which may be in nobody's list any more. */
  readonly siteName = input<string | null>(null);

  private readonly siteList = this.store.selectSignal(state => state.siteState.siteList);
  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly siteToDisplay = computed(() => {
    const [siteId, name] = [this.duplicatedSiteId(), this.siteName()];
    if (!siteId) return this.isFromDuplication() ? undefined : this.selectedSite();
    return findBySiteId(this.siteList(), siteId) ?? (name ? { siteId, name } : undefined);
  });
  protected readonly nameOf = siteNameOf;
  private readonly visitElsewhere = inject(CheckIn).visitElsewhere;
  /** The form on show may be that of the very site where the user is. */
  protected readonly isElsewhere = computed(() => {
    const visit = this.visitElsewhere();
    return !!visit && visit.siteId !== this.siteToDisplay()?.siteId;
  });
}

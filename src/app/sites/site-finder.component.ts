import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';
import { toSearchText } from '../store/search-by';
import { AfterPageDirective } from '../ui/after-page.directive';
import { justChanged } from '../ui/just-changed';
import { NoRowsComponent } from '../ui/no-rows.component';
import { readZoomScale } from '../ui/zoom-scale';
import { siteNameOf } from '../ui/site-name.pipe';
import { SearchFieldComponent } from '../ui/search-field.component';
import { isCheckedIn } from './check-in';
import { type NewSite, type Site, SiteFactory } from './site';
import { SiteActions } from './site-actions';
import { SitePin } from './site-pin';

/** The organisation's sites, the nearest first; one that has a PIN is chosen only with it. */
@Component({
  selector: 'app-site-finder',
  imports: [
    AfterPageDirective,
    SearchFieldComponent,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonIcon,
    NoRowsComponent,
  ],
  templateUrl: './site-finder.component.html',
  styleUrl: './site-finder.component.scss',
})
export class SiteFinderComponent {
  private readonly siteActions = inject(SiteActions);
  private readonly siteFactory = inject(SiteFactory);
  private readonly sitePin = inject(SitePin);
  private readonly store = inject(AppStore);

  /** Puts an entry first that stands for all of them and has no id. */
  readonly includeAllSites = input(false);
  /** Marked in the list. */
  readonly selectedSite = input<Site | NewSite | null>(null);
  readonly chosen = output<Site | NewSite>();

  private readonly siteList = this.store.selectSignal(state => state.siteState.siteList);
  protected readonly isMissing = this.store.selectSignal(state => state.siteState.isSiteListMissing);
  protected readonly sites = computed((): (Site | NewSite)[] | null => {
    const sites = this.siteList();
    if (!sites || !this.includeAllSites()) return sites;
    return [{ ...this.siteFactory.createSite(this.store.getState().organisationState), name: 'All sites' }, ...sites];
  });
  /** The nearest come first once the device knows where it is. */
  protected readonly hasNewOrder = justChanged(
    computed(() =>
      this.sites()
        ?.map(({ siteId }) => siteId)
        .join(),
    ),
  );
  protected readonly checkedInSiteId = this.store.selectSignal(({ formState: { lastCheckInFormInstance: visit } }) =>
    isCheckedIn(visit) ? visit.siteId : undefined,
  );

  protected readonly searchTerm = signal('');
  private readonly searchTexts = computed(() =>
    (this.sites() ?? []).map(site => toSearchText(`${siteNameOf(site)}\n${site.address ?? ''}`)),
  );
  protected readonly filteredSiteList = computed(() => {
    const term = toSearchText(this.searchTerm().trim());
    return (this.sites() ?? []).filter((_, index) => this.searchTexts()[index].includes(term));
  });

  /** Grows with the system's text. */
  protected readonly zoomScale = readZoomScale();
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  /** Asks the server for the list again. */
  refresh(): void {
    this.siteActions.loadSiteList(this.store.getState().organisationState!.organisationId);
  }

  search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected async choose(site: Site | NewSite): Promise<void> {
    if (await this.sitePin.opens(site)) this.chosen.emit(site);
  }

  protected readonly nameOf = siteNameOf;
  protected readonly siteIdOf = (_: number, { siteId }: Site | NewSite) => siteId;
}

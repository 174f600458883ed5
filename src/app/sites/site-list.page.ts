import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ConnectionCheck } from '../services/connection-check';
import { Modals } from '../services/modals';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { AfterPageDirective } from '../ui/after-page.directive';
import { onceOpen } from '../ui/once-open';
import { PageHeadComponent } from '../ui/page-head.component';
import { PluralPipe } from '../ui/plural.pipe';
import { PullToRefreshComponent } from '../ui/pull-to-refresh.component';
import { type NewSite, type Site, SiteFactory } from './site';
import { SiteActions } from './site-actions';
import { SiteFinderComponent } from './site-finder.component';

/** The organisation's sites, to look at and to edit. */
@Component({
  selector: 'app-site-list',
  imports: [
    AfterPageDirective,
    IonButton,
    IonContent,
    IonIcon,
    PageHeadComponent,
    PluralPipe,
    PullToRefreshComponent,
    SiteFinderComponent,
  ],
  template: `
    <app-page-head [heading]="sitePageName() | plural">
      @if (canAddSite()) {
        <ion-button aria-label="Add" (click)="addSite()">
          <ion-icon slot="icon-only" src="assets/icon/mdi/add.svg" aria-hidden="true" />
        </ion-button>
      }
    </app-page-head>
    <ion-content [scrollY]="false">
      <pull-to-refresh (pulled)="load()" />
      <app-site-finder *afterPage (chosen)="openSiteModal($event)" />
    </ion-content>
  `,
  styles: `
    app-site-finder {
      height: 100%;
    }
  `,
})
export class SiteListPage {
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly modals = inject(Modals);
  private readonly siteActions = inject(SiteActions);
  private readonly siteFactory = inject(SiteFactory);
  private readonly store = inject(AppStore);

  protected readonly sitePageName = this.store.selectSignal(
    ({ organisationState }) => organisationState?.sitePageName || 'Sites',
  );
  protected readonly canAddSite = this.store.selectSignal(state => state.userState.userFeatures.editSite);

  constructor() {
    onceOpen(() => this.load());
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('site-list');
  }

  protected load(): void {
    this.siteActions.loadSiteList(this.store.getState().organisationState!.organisationId);
  }

  protected async addSite(): Promise<void> {
    if (!this.connectionCheck.isOnline('create a site')) return;
    await this.openSiteModal(this.siteFactory.createSite(this.store.getState().organisationState));
  }

  protected async openSiteModal(site: Site | NewSite): Promise<void> {
    const load = async () => (await import('./add-edit-site.page')).AddEditSitePage;
    await this.modals.open(site.name || 'New site', load, { site });
  }
}

import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRippleEffect } from '@ionic/angular/ion-ripple-effect';
import { ToastController } from '@ionic/angular/toast-controller';
import { Modals } from '../services/modals';
import { AppStore } from '../store/app-store';
import { siteNameOf } from '../ui/site-name.pipe';
import type { NewSite, Site } from './site';
import { SiteActions } from './site-actions';

/** Shows the site that the user works in, and changes it. */
@Component({
  selector: 'app-select-site-button',
  imports: [IonIcon, IonRippleEffect],
  template: `
    <button
      type="button"
      class="ion-activatable"
      [class.quiet]="todoPageStyle()"
      [class.disabled]="isDisabled()"
      [class.elsewhere]="checkedInSiteName()"
      (click)="selectSite()"
    >
      @if (todoPageStyle()) {
        @if (checkedIn()) {
          <ion-icon class="here" src="assets/icon/mdi/how_to_reg.svg" role="img" aria-label="You are checked in here" />
        } @else {
          <ion-icon src="assets/icon/mdi/location_on.svg" aria-hidden="true" />
        }
      }
      <span>
        <span class="label">{{ label() }}</span>
        @if (checkedInSiteName()) {
          <small>Checked into {{ checkedInSiteName() }}</small>
        }
      </span>
      @if (!isDisabled()) {
        <ion-icon src="assets/icon/mdi/arrow_drop_down.svg" aria-hidden="true" />
      }
      <ion-ripple-effect />
    </button>
  `,
  styleUrl: './select-site-button.component.scss',
})
export class SelectSiteButtonComponent {
  private readonly modals = inject(Modals);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);
  private readonly toastController = inject(ToastController);

  /** While no site is open, or where the page does with the site what it wants. */
  readonly buttonLabel = input('Select...');
  /** The organisation's word for a site. */
  readonly siteLabel = input('Site');
  /** For pages on which the user stays at a site until they have left it. */
  readonly isDisabled = input(false);
  /** Quieter, for a bar under the title. */
  readonly todoPageStyle = input(false);
  readonly checkedIn = input(false);
  /** Where the user is checked in, if that is another site. */
  readonly checkedInSiteName = input<string | null>();
  /** Leaves it to the page what to do with the site. */
  readonly emitOnly = input(false);
  readonly includeAllSites = input(false);
  readonly selectedSiteChange = output<Site | NewSite>();

  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly label = computed(() => {
    const site = this.selectedSite();
    return site && !this.emitOnly() ? siteNameOf(site) : this.buttonLabel();
  });

  protected async selectSite(): Promise<void> {
    if (this.isDisabled()) return this.presentToast();
    const { siteList } = this.store.getState().siteState;
    if (siteList) this.siteActions.updateSiteDistances(siteList);
    const load = async () => (await import('./site-select-list.component')).SiteSelectListComponent;
    const { data: site } = await this.modals.open<Site | NewSite>('Select Site...', load, {
      includeAllSites: this.includeAllSites(),
    });
    if (!site) return;
    if (this.emitOnly() || site.siteId === null) return this.selectedSiteChange.emit(site);
    this.siteActions.selectSite(site);
  }

  private async presentToast(): Promise<void> {
    const message = `You need to checkout to change ${this.siteLabel()}`;
    const toast = await this.toastController.create({ message, duration: 3000 });
    await toast.present();
  }
}

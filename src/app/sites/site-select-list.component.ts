import { Component, inject, input, linkedSignal, viewChild } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalHeadComponent } from '../ui/modal-head.component';
import type { NewSite, Site } from './site';
import { SiteFinderComponent } from './site-finder.component';

/** Picks a site, which the modal closes with. */
@Component({
  selector: 'app-site-select-list',
  imports: [IonButton, IonFooter, IonIcon, IonToolbar, ModalHeadComponent, SiteFinderComponent],
  template: `
    <app-modal-head heading="Select Site..." (closed)="closeList()">
      <ion-button aria-label="Refresh" (click)="refreshSites()">
        <ion-icon slot="icon-only" src="assets/icon/mdi/refresh.svg" aria-hidden="true" />
      </ion-button>
    </app-modal-head>
    <app-site-finder
      [includeAllSites]="includeAllSites()"
      [selectedSite]="selectedSite()"
      (chosen)="selectSite($event)"
    />
    @if (confirmWithFooter()) {
      <ion-footer>
        <ion-toolbar>
          <div class="actions">
            <ion-button fill="outline" (click)="closeList()">Cancel</ion-button>
            <ion-button [disabled]="!selectedSite()" (click)="selectSite(selectedSite()!, true)">Next</ion-button>
          </div>
        </ion-toolbar>
      </ion-footer>
    }
  `,
})
export class SiteSelectListComponent {
  private readonly ownModal = inject(IonModalToken);

  readonly includeAllSites = input(false);
  /** A tap only marks a site; the footer's button takes it. */
  readonly confirmWithFooter = input(false);
  readonly currentSite = input<Site | null>(null);
  /** Told of the site, or of null, in place of closing the modal, which is up to it then. */
  readonly onItemSelectCallback = input<(site: Site | NewSite | null) => void>();

  protected readonly selectedSite = linkedSignal<Site | NewSite | null>(this.currentSite);
  private readonly finder = viewChild.required(SiteFinderComponent);

  protected refreshSites(): void {
    this.finder().search('');
    this.finder().refresh();
  }

  protected closeList(): void {
    this.end(null);
  }

  protected selectSite(site: Site | NewSite, confirmed = false): void {
    if (this.confirmWithFooter() && !confirmed) this.selectedSite.set(site);
    else this.end(site);
  }

  private end(site: Site | NewSite | null): void {
    const callback = this.onItemSelectCallback();
    if (callback) callback(site);
    else void this.ownModal.dismiss(site, site ? 'confirm' : 'cancel');
  }
}

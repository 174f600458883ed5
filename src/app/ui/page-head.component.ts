import { Component, input } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/**
 * What a page is about, beside the menu or the way back to the page that leads here.
 * Buttons given to it stand at the end, anything else below.
 */
@Component({
  selector: 'app-page-head',
  imports: [IonBackButton, IonButtons, IonHeader, IonMenuButton, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          @if (backTo(); as page) {
            <ion-back-button text="" [defaultHref]="page" />
          } @else {
            <ion-menu-button aria-label="Menu" />
          }
        </ion-buttons>
        <ion-title
          ><span>{{ heading() }}</span></ion-title
        >
        <ion-buttons slot="end"><ng-content select="ion-button" /></ion-buttons>
      </ion-toolbar>
      <ng-content />
    </ion-header>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PageHeadComponent {
  readonly heading = input.required<string | null | undefined>();
  /** Where the way back leads when the app was started on this page. */
  readonly backTo = input<string>();
}

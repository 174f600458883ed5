import { Component, inject, viewChild } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';
import { AppActions } from '../store/app-actions';
import { ResourceListComponent } from './resource-list.component';

@Component({
  selector: 'app-resource',
  imports: [
    IonButtons,
    IonContent,
    IonHeader,
    IonMenuButton,
    IonTitle,
    IonToolbar,
    ResourceListComponent,
    TranslatePipe,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-menu-button aria-label="Menu" /></ion-buttons>
        <ion-title>{{ 'resourceListPage.title' | translate }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false">
      <resource-list />
    </ion-content>
  `,
})
export class ResourcePage {
  private readonly appActions = inject(AppActions);
  private readonly platform = inject(Platform);
  private readonly resourceList = viewChild.required(ResourceListComponent);
  private backButton?: Subscription;

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('resourceList');
    this.resourceList().recalculateLastPlayed();
  }

  ionViewDidEnter(): void {
    // below what may lie over the page, above the way to the page before
    this.backButton = this.platform.backButton.subscribeWithPriority(10, next => {
      if (!this.resourceList().goUp()) next();
    });
  }

  ionViewWillLeave(): void {
    this.backButton?.unsubscribe();
  }
}

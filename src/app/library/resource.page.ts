import { Component, inject, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';
import { AppActions } from '../store/app-actions';
import { PageHeadComponent } from '../ui/page-head.component';
import { ResourceListComponent } from './resource-list.component';

@Component({
  selector: 'app-resource',
  imports: [IonContent, PageHeadComponent, ResourceListComponent, TranslatePipe],
  template: `
    <app-page-head [heading]="'resourceListPage.title' | translate" />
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

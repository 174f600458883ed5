import { Component, inject } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AppActions } from '../store/app-actions';
import { EquipmentListComponent } from './equipment-list.component';

@Component({
  selector: 'app-equipment-page',
  imports: [EquipmentListComponent, IonButtons, IonContent, IonHeader, IonMenuButton, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-menu-button aria-label="Menu" /></ion-buttons>
        <ion-title>Equipment</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false"><equipment-list /></ion-content>
  `,
})
export class EquipmentPage {
  private readonly appActions = inject(AppActions);

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('equipment');
  }
}

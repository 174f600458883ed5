import { Component, inject } from '@angular/core';
import { AppActions } from '../store/app-actions';
import { FirstPageComponent } from './first-page.component';

@Component({ selector: 'app-checklist', imports: [FirstPageComponent], template: '<app-first-page />' })
export class ChecklistPage {
  private readonly appActions = inject(AppActions);

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('checklist');
  }
}

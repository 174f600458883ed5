import { Component, inject } from '@angular/core';
import { AppActions } from '../store/app-actions';
import { FirstPageComponent } from './first-page.component';

@Component({ selector: 'app-to-do-list', imports: [FirstPageComponent], template: '<app-first-page />' })
export class ToDoListPage {
  private readonly appActions = inject(AppActions);

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('to-do-list');
  }
}

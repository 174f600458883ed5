import { Component, inject } from '@angular/core';
import { AppActions } from '../store/app-actions';
import { FirstPageComponent } from './first-page.component';

@Component({ selector: 'app-home', imports: [FirstPageComponent], template: '<app-first-page />' })
export class HomePage {
  private readonly appActions = inject(AppActions);

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('home');
  }
}

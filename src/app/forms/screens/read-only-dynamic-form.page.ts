import { Component, effect, inject, linkedSignal } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { WorkflowReviewAnswersComponent } from '../../workflow/review-answers.component';
import type { FormAndInstance } from '../engine/form';
import { rootPageOf } from './root-page';

/** The open form for somebody who is to see it and not to fill it in. */
@Component({
  selector: 'read-only-dynamic-form',
  imports: [IonBackButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, WorkflowReviewAnswersComponent],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button text="" [defaultHref]="rootPage()" /></ion-buttons>
        <ion-title>{{ formAndFI()?.form?.name }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      @if (formAndFI(); as open) {
        <workflow-review-answers [formAndInstance]="open" />
      }
    </ion-content>
  `,
})
export class ReadOnlyDynamicFormComponent {
  private readonly appActions = inject(AppActions);
  private readonly store = inject(AppStore);

  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  private readonly selected = this.store.selectSignal(state => state.formState.selectedFormAndInstance);
  /** Stays when the selection is lost. */
  protected readonly formAndFI = linkedSignal<FormAndInstance | null, FormAndInstance | null>({
    source: this.selected,
    computation: (selected, former) => selected ?? former?.value ?? null,
  });

  constructor() {
    effect(() => {
      if (this.selected()) this.appActions.hideLoading('read-only form');
    });
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('read-only-dynamic-form');
  }
}

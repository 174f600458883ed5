import { Component, effect, inject, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { PageHeadComponent } from '../../ui/page-head.component';
import { WorkflowReviewAnswersComponent } from '../../workflow/review-answers.component';
import type { FormAndInstance } from '../engine/form';
import { rootPageOf } from './root-page';

/** The open form for somebody who is to see it and not to fill it in. */
@Component({
  selector: 'read-only-dynamic-form',
  imports: [IonContent, PageHeadComponent, WorkflowReviewAnswersComponent],
  template: `
    <app-page-head [heading]="formAndFI()?.form?.name" [backTo]="rootPage()" />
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

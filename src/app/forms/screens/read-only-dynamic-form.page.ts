import { Component, computed, effect, inject, linkedSignal } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BulletinType } from '../../bulletins/bulletin';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import {
  type ReadOnlyRow,
  WorkflowReviewReadOnlyAnswerComponent,
} from '../../workflow/review-read-only-answer.component';
import type { FormAndInstance } from '../engine/form';
import { readOnlySpecificAnswerProcessing } from '../engine/read-only-rows';
import { rootPageOf } from './root-page';

/** The open form for somebody who is to see it and not to fill it in. */
@Component({
  selector: 'read-only-dynamic-form',
  imports: [
    IonBackButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    WorkflowReviewReadOnlyAnswerComponent,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button text="" [defaultHref]="rootPage()" /></ion-buttons>
        <ion-title>{{ formAndFI()?.form?.name }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      @if (filteredQuestionAndAnswers().length) {
        <div class="rows">
          @for (row of filteredQuestionAndAnswers(); track $index) {
            <workflow-review-read-only-answer [questionAndAnswer]="row" />
          }
        </div>
      }
    </ion-content>
  `,
  styles: `
    .rows {
      padding-block: 8px 16px;
    }
  `,
})
export class ReadOnlyDynamicFormComponent {
  private readonly appActions = inject(AppActions);
  private readonly store = inject(AppStore);

  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  private readonly selected = this.store.selectSignal(state => state.formState.selectedFormAndInstance);
  /** Stays when the selection is lost. */
  protected readonly formAndFI = linkedSignal<FormAndInstance | null, FormAndInstance | null>({
    source: this.selected,
    computation: (selected, former) => selected ?? former?.value ?? null,
  });
  protected readonly filteredQuestionAndAnswers = computed((): ReadOnlyRow[] => {
    const open = this.formAndFI();
    if (!open) return [];
    const rows = readOnlySpecificAnswerProcessing(open.questionsAndAnswers, this.staffList());
    return [...rowOfForm(open), ...rows.filter(({ shouldHide }) => !shouldHide)];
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

/** The note and the tasks on the form as a whole, if there are any. */
function rowOfForm({ actionRequired: notes, bulletins }: FormAndInstance): ReadOnlyRow[] {
  const tasks = bulletins?.filter(bulletin => bulletin && bulletin.type !== BulletinType.WORKFLOW);
  if (!notes && !tasks?.length) return [];
  return [{ answerType: Configuration.FORM_ACTION_REQUIRED, answer: { notes, bulletins: tasks } }];
}

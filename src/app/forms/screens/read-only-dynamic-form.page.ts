import { Component, computed, effect, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { Confirmation } from '../../services/confirmation';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { openedWith } from '../../ui/opened-with';
import { PageHeadComponent } from '../../ui/page-head.component';
import { WorkflowReviewAnswersComponent } from '../../workflow/review-answers.component';
import type { FormAndInstance, FormInstance } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { findInstance } from '../engine/instance-identity';
import { WaitingForms } from '../waiting/waiting-forms';
import { rootPageOf } from './root-page';
import { Templates } from './templates';

/** The open form for somebody who is to see it and not to fill it in. */
@Component({
  selector: 'read-only-dynamic-form',
  imports: [IonButton, IonContent, IonFooter, IonToolbar, PageHeadComponent, WorkflowReviewAnswersComponent],
  template: `
    <app-page-head [heading]="formAndFI()?.form?.name" [backTo]="rootPage()" />
    <ion-content>
      @if (formAndFI(); as open) {
        @if (goneForm(); as form) {
          <p>
            @if (form.formInstanceId) {
              Somebody has deleted this form.
            } @else {
              This form could not be changed any more.
            }
            What you have filled in is only on this device.
          </p>
        } @else if (opening().isLocked) {
          <p>This form was sent for approval or closed, so it can only be read here.</p>
        }
        <workflow-review-answers [formAndInstance]="open" />
      }
    </ion-content>
    @if (goneForm(); as form) {
      <ion-footer>
        <ion-toolbar>
          <div class="actions">
            <ion-button fill="outline" color="danger" (click)="discard(form)">Discard</ion-button>
            <ion-button (click)="templates.use(form)">Use as template</ion-button>
          </div>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    p {
      max-width: calc(var(--app-column) - 32px);
      margin: 16px auto 0;
      padding-inline: 16px;
      color: var(--app-muted);
    }
  `,
})
export class ReadOnlyDynamicFormComponent {
  private readonly appActions = inject(AppActions);
  private readonly store = inject(AppStore);

  private readonly confirmation = inject(Confirmation);
  private readonly formActions = inject(FormActions);
  private readonly navController = inject(NavController);
  private readonly waitingForms = inject(WaitingForms);
  protected readonly templates = inject(Templates);

  /** Whoever expects to fill it in learns why they cannot. */
  protected readonly opening = openedWith<{ isLocked: boolean }>();
  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  private readonly waiting = this.store.selectSignal(state => state.offlineState);
  private readonly selected = this.store.selectSignal(state => state.formState.selectedFormAndInstance);
  /** Stays when the selection is lost. */
  protected readonly formAndFI = linkedSignal<FormAndInstance | null, FormAndInstance | null>({
    source: this.selected,
    computation: (selected, former) => selected ?? former?.value ?? null,
  });

  /** As it waits on the device for good. */
  protected readonly goneForm = computed(() => {
    const open = this.formAndFI();
    const waiting = open && findInstance(this.waiting(), open);
    return waiting?.whenDeleted ? waiting : undefined;
  });

  constructor() {
    effect(() => {
      if (this.selected()) this.appActions.hideLoading('read-only form');
    });
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('read-only-dynamic-form');
  }

  protected async discard(form: FormInstance): Promise<void> {
    const question = 'What you have filled in is on no other device. Do you want to discard it?';
    if (!(await this.confirmation.ask(form.formName ?? 'Discard', question, 'Discard'))) return;
    const waiting = await this.waitingForms.find(form);
    if (waiting) await this.waitingForms.remove(waiting);
    this.formActions.formInstanceDeleted(form);
    void this.navController.navigateBack(this.store.getState().previousPage || 'home');
  }
}

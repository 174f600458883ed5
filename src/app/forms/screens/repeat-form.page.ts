import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { AnalyticService } from '../../notifications/analytic-service';
import { AppStore } from '../../store/app-store';
import { FormOpening } from '../engine/form-opening';

interface SavedForm {
  organisationId: number;
  formId: number;
  formInstanceId: number;
  formName: string;
}

/** Offers a form again that is filled in several times in a row. */
@Component({
  selector: 'kvo-repeat-form',
  imports: [IonButton, IonIcon],
  template: `
    <header></header>
    <main>
      <ion-icon src="assets/icon/mdi/published_with_changes.svg" aria-hidden="true" />
      <p>Repeat</p>
      <h1>{{ form.formName }}</h1>
    </main>
    <footer>
      <ion-button expand="block" fill="outline" (click)="repeatForm()">Repeat</ion-button>
      <ion-button expand="block" (click)="close()">I'm done</ion-button>
    </footer>
  `,
  styles: `
    :host {
      background: var(--app-surface);
    }
    header {
      height: 20%;
      background: var(--app-brand);
    }
    main {
      flex: 1;
      padding: 0 24px;
      text-align: center;
    }
    ion-icon {
      margin-top: -56px;
      padding: 20px;
      border-radius: 50%;
      background: var(--app-surface);
      color: var(--ion-color-primary);
      font-size: 72px;
    }
    p {
      margin: 16px 0 4px;
      color: var(--app-muted);
    }
    h1 {
      margin: 0;
      font-size: 1.75rem;
      font-weight: 700;
      overflow-wrap: anywhere;
    }
    footer {
      display: grid;
      box-sizing: border-box;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
      width: 100%;
      max-width: 560px;
      margin: 0 auto;
      padding: 16px 16px calc(16px + var(--ion-safe-area-bottom, 0px));
    }
  `,
})
export class RepeatFormPage {
  private readonly analyticService = inject(AnalyticService);
  private readonly formOpening = inject(FormOpening);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);

  protected readonly form: Partial<SavedForm> = history.state ?? {};

  protected repeatForm(): void {
    if (!this.form.formId) return this.close();
    this.report('repeat_form_selected');
    const { formId } = this.form;
    void this.formOpening.open({ formId }, { fromAdhocPage: true, navigation: { replaceUrl: true } });
  }

  protected close(): void {
    this.report('repeat_form_declined');
    void this.navController.navigateBack(this.store.getState().previousPage || 'home', { replaceUrl: true });
  }

  private report(name: string): void {
    const { organisationId, formId, formInstanceId } = this.form;
    this.analyticService.logEvent({ name, params: { organisationId, formId, formInstanceId } });
  }
}

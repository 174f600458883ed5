import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { DebounceClickDirective } from '../ui/debounce-click.directive';
import { FormIconComponent } from '../ui/form-icon.component';

/** What follows a form that somebody has to approve: pages without a way back. */
@Component({
  selector: 'approval-step',
  imports: [DebounceClickDirective, FormIconComponent, IonButton, IonContent, IonFooter, IonHeader, IonToolbar],
  template: `
    <ion-header class="ion-no-border"><ion-toolbar /></ion-header>
    <ion-content>
      <section>
        <app-form-icon [icon]="icon()" />
        <h1>{{ heading() }}</h1>
        <ng-content />
      </section>
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button debounceClick expand="block" [debounceTime]="500" [disabled]="isBusy()" (onEvent)="continued.emit()"
          >Continue</ion-button
        >
      </ion-toolbar>
    </ion-footer>
  `,
  styles: `
    :host {
      display: contents;
    }
    section {
      box-sizing: border-box;
      max-width: var(--app-column);
      margin: 0 auto;
      padding-bottom: 24px;
    }
    ion-header ion-toolbar {
      --background: transparent;
      --border-width: 0;
    }
    app-form-icon {
      display: block;
      margin: 0 auto;
      color: var(--workflow-awaiting-approval);
      font-size: min(4.5rem, 80px);
    }
    h1 {
      margin: 8px 16px 16px;
      font-size: 1.5rem;
      font-weight: 700;
      text-align: center;
    }
  `,
})
export class ApprovalStepComponent {
  readonly icon = input.required<string>();
  readonly heading = input.required<string>();
  readonly isBusy = input(false);
  readonly continued = output();
}

import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { PopoverController } from '@ionic/angular/popover-controller';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';

/** Collects the addresses that a form is sent to; the popover closes with their list. */
@Component({
  selector: 'app-email-input',
  imports: [IonButton, IonIcon],
  template: `
    <h2>Email form</h2>
    <div class="box">
      <input
        type="email"
        autocomplete="email"
        enterkeyhint="enter"
        placeholder="Email address"
        aria-label="Email address"
        [value]="email()"
        (input)="email.set($any($event.target).value)"
        (keydown.enter)="addEmail()"
      />
    </div>
    <p>Press the enter key to add another email address.</p>
    @if (emailList().length) {
      <ul>
        @for (address of emailList(); track $index) {
          <li>
            <span>{{ address }}</span>
            <button type="button" [attr.aria-label]="'Remove ' + address" (click)="deleteEmail($index)">
              <ion-icon src="assets/icon/mdi/close.svg" aria-hidden="true" />
            </button>
          </li>
        }
      </ul>
    }
    <footer>
      <ion-button expand="block" fill="outline" (click)="dismiss()">Cancel</ion-button>
      <ion-button expand="block" [disabled]="!email() && !emailList().length" (click)="send()">Send</ion-button>
    </footer>
  `,
  styleUrls: ['./form-field.scss', './email-input.component.scss'],
})
export class EmailInputComponent {
  private readonly appActions = inject(AppActions);
  private readonly popoverController = inject(PopoverController);
  private readonly store = inject(AppStore);

  protected readonly email = signal('');
  protected readonly emailList = signal<string[]>([]);

  protected addEmail(): void {
    const email = this.email().trim();
    if (email) this.emailList.update(list => [...list, email]);
    this.email.set('');
  }

  protected deleteEmail(position: number): void {
    this.emailList.update(list => list.toSpliced(position, 1));
  }

  protected send(): void {
    if (!this.store.getState().networkStatus) {
      this.appActions.showAlertMessage(
        'You cannot view this without a network connection. Please connect to continue.',
      );
      return;
    }
    this.addEmail();
    void this.popoverController.dismiss(this.emailList());
  }

  protected dismiss(): void {
    void this.popoverController.dismiss();
  }
}

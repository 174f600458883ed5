import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';

/** Floats over the page's lower corner, and leads to the forms that may be started at any time unless told otherwise. */
@Component({
  selector: 'app-add-form-button',
  imports: [IonIcon],
  template: `
    <button type="button" [attr.aria-label]="label()" (click)="action()()">
      <ion-icon src="assets/icon/mdi/add.svg" aria-hidden="true" />
    </button>
  `,
  styles: `
    :host {
      position: absolute;
      z-index: 5;
      right: max(16px, 50% - 364px);
      bottom: calc(16px + var(--ion-safe-area-bottom, 0px));
    }
    button {
      display: grid;
      width: 60px;
      height: 60px;
      border: 1px solid transparent;
      border-radius: 18px;
      background: var(--ion-color-primary);
      box-shadow: 0 4px 14px rgb(15 25 35 / 30%);
      color: var(--ion-color-primary-contrast);
      font-size: 1.875rem;
      place-items: center;
    }
  `,
})
export class AddFormButtonComponent {
  private readonly appActions = inject(AppActions);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);

  readonly label = input('Add a form');
  /** For a page that has more to say to the library, or adds something else. */
  readonly action = input(() => this.openLibrary());

  private openLibrary(): void {
    this.appActions.setPreviousPage(this.store.getState().currentPage ?? 'home');
    // the form belongs to nothing, whatever the library was opened for before
    void this.navController.navigateForward('ad-hoc', { state: {} });
  }
}

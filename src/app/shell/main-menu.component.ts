import { Component, computed, inject, input } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonMenu } from '@ionic/angular/ion-menu';
import { IonRouterLink } from '@ionic/angular/ion-router-link';
import { TranslatePipe } from '@ngx-translate/core';
import { OfflineServiceProvider } from '../services/offline-service';
import { LoginActions } from '../signin/login-actions';
import type { User } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { KVO_PRODUCT_CODE } from '../store/configuration';
import { AppVersion } from './app-version';

const TIDY_UP_TIME = 5000;

/** The pages that the menu leads to, from top to bottom. */
const pages = [
  { label: 'menuPage.home', path: '/home', icon: 'home', isKelvo: true },
  { label: 'menuPage.toDoList', path: '/to-do-list', icon: 'format_list_bulleted', isKelvo: true },
  { label: 'menuPage.diaryCheckList', path: '/checklist', icon: 'format_list_bulleted', isKelvo: false },
];

@Component({
  selector: 'app-main-menu',
  imports: [
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonMenu,
    IonRouterLink,
    RouterLink,
    RouterLinkActive,
    TranslatePipe,
  ],
  templateUrl: './main-menu.component.html',
  styleUrl: './main-menu.component.scss',
})
export class MainMenuComponent {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly loginActions = inject(LoginActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly contentId = input.required<string>();
  readonly organisationName = input<string | null>(null);

  protected readonly version = inject(AppVersion).label;
  protected readonly hasMultipleUser = this.store.selectSignal(
    ({ userState }) => (userState.multipleUser?.length ?? 0) > 1,
  );
  private readonly isKelvo = this.store.selectSignal(state => state.globalConstant?.product === KVO_PRODUCT_CODE);
  protected readonly pages = computed(() => pages.filter(page => page.isKelvo === this.isKelvo()));

  protected async signOut(): Promise<void> {
    if (await this.mayLoseOfflineForms()) this.tidyUpAndThen(() => this.loginActions.logout());
  }

  protected async switchOrganisation(): Promise<void> {
    if (this.isOffline() || !(await this.mayLoseOfflineForms()) || this.isOffline()) return;
    const chosen = await this.chooseUser();
    if (!chosen) return;
    this.tidyUpAndThen(() => {
      // without a network the other organisation could not be loaded, and this one would be gone
      if (this.isOffline()) return;
      this.loginActions.logout(true);
      void this.offlineService.saveUser(chosen);
      this.loginActions.userLoadedFromServer(chosen);
    });
  }

  private isOffline(): boolean {
    const isOffline = !this.store.getState().networkStatus;
    if (isOffline) {
      this.appActions.showAlertMessage(
        'You cannot switch account when offline. Please connect to the network.',
        'Network Required',
      );
    }
    return isOffline;
  }

  private async mayLoseOfflineForms(): Promise<boolean> {
    const { length } = this.store.getState().offlineState;
    if (!length) return true;
    const alert = await this.alertController.create({
      header: 'Warning',
      message: `You have ${length} offline form(s). If you sign out, this data will be lost. Would you like to sign out?`,
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        { text: 'Ok', role: 'confirm' },
      ],
    });
    await alert.present();
    return (await alert.onDidDismiss()).role === 'confirm';
  }

  /** One user record stands for each organisation of the account. */
  private async chooseUser(): Promise<User | undefined> {
    const users = [...(this.store.getState().userState.multipleUser ?? [])];
    users.sort((a, b) => a.organisationName.localeCompare(b.organisationName));
    const alert = await this.alertController.create({
      header: 'Select organisation',
      cssClass: 'multipleOrgPopup',
      inputs: users.map(user => ({ type: 'radio', label: user.organisationName, value: user })),
      // without a choice the question stays open
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        { text: 'Ok', role: 'confirm', handler: (user?: User) => !!user },
      ],
    });
    await alert.present();
    const { role, data } = await alert.onDidDismiss<{ values: User }>();
    return role === 'confirm' ? data?.values : undefined;
  }

  /** Saves and uploads that are under way get their time. */
  private tidyUpAndThen(goOn: () => void): void {
    this.appActions.showLoadingWithMessageAndTime('Tidying up', TIDY_UP_TIME);
    setTimeout(() => {
      this.appActions.hideLoading();
      goOn();
    }, TIDY_UP_TIME);
  }
}

import { Component, computed, inject, input } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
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
import { OrganisationChoice } from '../signin/organisation-choice';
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
  private readonly appActions = inject(AppActions);
  private readonly loginActions = inject(LoginActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly organisationChoice = inject(OrganisationChoice);
  private readonly store = inject(AppStore);

  readonly organisationName = input<string | null>(null);

  protected readonly version = inject(AppVersion).label;
  protected readonly hasMultipleUser = this.store.selectSignal(
    ({ userState }) => (userState.multipleUser?.length ?? 0) > 1,
  );
  protected readonly isKelvo = this.store.selectSignal(state => state.globalConstant?.product === KVO_PRODUCT_CODE);
  protected readonly pages = computed(() => pages.filter(page => page.isKelvo === this.isKelvo()));

  protected async signOut(): Promise<void> {
    if (await this.mayLoseOfflineForms()) this.tidyUpAndThen(() => this.loginActions.logout());
  }

  protected async switchOrganisation(): Promise<void> {
    if (this.isOffline() || !(await this.mayLoseOfflineForms()) || this.isOffline()) return;
    const chosen = await this.organisationChoice.chooseUser(this.store.getState().userState.multipleUser ?? []);
    if (!chosen) return;
    this.tidyUpAndThen(() => {
      // without a network the other organisation could not be loaded, and this one would be gone
      if (this.isOffline()) return;
      this.loginActions.logout(true);
      void this.offlineService.saveUser(chosen);
      this.loginActions.userLoadedFromServer(chosen);
    });
  }

  private mayLoseOfflineForms(): Promise<boolean> {
    return this.organisationChoice.mayLoseOfflineForms(this.store.getState().offlineState.length);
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

  /** Saves and uploads that are under way get their time. */
  private tidyUpAndThen(goOn: () => void): void {
    this.appActions.showLoadingWithMessageAndTime('Tidying up', TIDY_UP_TIME);
    setTimeout(() => {
      this.appActions.hideLoading();
      goOn();
    }, TIDY_UP_TIME);
  }
}

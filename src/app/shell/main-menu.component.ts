import { Component, computed, inject, input, signal } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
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
import { AwaitedStaff } from '../people/awaited-staff';
import { openStaff } from '../people/open-staff';
import { BrowserService } from '../services/browser-service';
import { Modals } from '../services/modals';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { PluralPipe } from '../ui/plural.pipe';
import { AppVersion } from '../services/app-version';
import { DebugService } from '../settings/debug-service';
import { DeviceDetail } from './device-detail';
import { menuPages } from './menu-pages';
import { SignOut } from './sign-out';

const IDLE_HEADER_TAPS = 4;

@Component({
  selector: 'app-main-menu',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonMenu,
    IonRouterLink,
    PluralPipe,
    RouterLink,
    RouterLinkActive,
    TranslatePipe,
  ],
  templateUrl: './main-menu.component.html',
  styleUrl: './main-menu.component.scss',
})
export class MainMenuComponent {
  private readonly awaitedStaff = inject(AwaitedStaff);
  private readonly browserService = inject(BrowserService);
  private readonly debugService = inject(DebugService);
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);

  readonly organisationName = input<string | null>(null);

  protected readonly deviceDetail = inject(DeviceDetail);
  protected readonly signOut = inject(SignOut);
  protected readonly version = inject(AppVersion).label;

  private readonly userFeatures = this.store.selectSignal(state => state.userState.userFeatures);
  private readonly globalConstant = this.store.selectSignal(state => state.globalConstant);
  protected readonly organisation = this.store.selectSignal(state => state.organisationState);
  protected readonly hasMultipleUser = this.store.selectSignal(
    ({ userState }) => (userState.multipleUser?.length ?? 0) > 1,
  );
  protected readonly hasIncompleteStaff = this.store.selectSignal(
    ({ staffState }) => staffState.staffList?.some(({ pin }) => !pin) ?? false,
  );
  protected readonly isKelvo = this.store.selectSignal(state => editionOf(state) === 'kelvo');
  protected readonly pages = computed(() => menuPages(this.isKelvo(), this.userFeatures()));

  protected readonly showSupportBtn = signal(false);
  protected readonly supportLinks = computed(() => [
    { label: 'Help', url: this.globalConstant()?.helpRootUrl },
    { label: 'Privacy', url: this.globalConstant()?.privacy },
    { label: 'Legal', url: this.globalConstant()?.legal },
    { label: 'Delete Account', url: this.globalConstant()?.cancellationUrl },
  ]);

  /** Something was chosen while the menu was still opening, when it does not hear that it should close. */
  protected isLeaving = false;
  private numOfVersionTouch = 0;

  /** Whoever sees no list of users still has a record of their own. */
  protected async openUserProfileModal(): Promise<void> {
    const { staffState, userState } = this.store.getState();
    const userId = userState.user?.userId;
    const own = staffState.staffList?.find(staff => staff.userId === userId);
    if (own) await openStaff(this.modals, own, userId);
    else if (!staffState.staffList) this.awaitedStaff.askForPatience();
  }

  protected close(menu: IonMenu): void {
    this.isLeaving = true;
    void menu.close();
  }

  protected presentErrorActionSheet(): void {
    this.numOfVersionTouch += 1;
    if (this.numOfVersionTouch > IDLE_HEADER_TAPS) void this.debugService.presentErrorActionSheet(true);
  }

  protected openSupportLink(url: string | undefined): void {
    this.browserService.openUrl(url ?? '');
    this.showSupportBtn.set(false);
  }
}

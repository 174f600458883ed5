import { Component, computed, inject, type OnDestroy, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { AnalyticService } from '../notifications/analytic-service';
import { LocalNotificationActions } from '../notifications/local-notification-actions';
import { AfterPageDirective } from '../ui/after-page.directive';
import { PageHeadComponent } from '../ui/page-head.component';
import type { UserThemePreference } from './local-settings';
import { LocalSettingsService } from './local-settings-service';
import { SettingComponent } from './setting.component';
import { settingSections } from './setting-sections';

const TaskCreationFlow = { Simple: 'simple', Guided: 'guided' } as const;
type TaskCreationFlow = (typeof TaskCreationFlow)[keyof typeof TaskCreationFlow];

/** The user's choices for the app, and the reminders that wait on the device. */
@Component({
  selector: 'app-settings',
  imports: [
    AfterPageDirective,
    IonContent,
    IonSegment,
    IonSegmentButton,
    PageHeadComponent,
    SettingComponent,
    TranslatePipe,
  ],
  templateUrl: './settings.page.html',
  styleUrls: ['./setting.scss', './settings.page.scss'],
})
export class SettingsPage implements OnDestroy {
  private readonly appActions = inject(AppActions);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly store = inject(AppStore);

  protected readonly sections = signal(this.offerSettings());
  protected readonly theme = signal<UserThemePreference | null>(null);
  protected readonly taskCreationFlows = [
    { value: TaskCreationFlow.Simple, label: 'settingsPage.taskCreationFlowSimple' },
    { value: TaskCreationFlow.Guided, label: 'settingsPage.taskCreationFlowGuided' },
  ];
  protected readonly taskCreationFlow = signal<TaskCreationFlow | null>(null);
  protected readonly networkConnectionType = this.store.selectSignal(state => state.networkConnectionType);
  private readonly localNotificationState = this.store.selectSignal(state => state.localNotificationState);
  protected readonly reminders = computed(() =>
    this.localNotificationState()
      .toSorted((one, other) => one.extra.dueTimeInEpoch - other.extra.dueTimeInEpoch)
      .map(({ title, body, extra }) => ({ title, body, day: dayjs(extra.dueTimeInEpoch).format('ddd, DD MMM') })),
  );

  constructor() {
    inject(AnalyticService).setPageName('Settings Page');
    inject(LocalNotificationActions).getAllScheduled();
    void this.localSettingsService.getUserThemePreference().then(theme => this.theme.set(theme));
    void this.localSettingsService
      .getSimplifiedTaskCreationEnabled()
      .then(isSimple => this.taskCreationFlow.set(isSimple ? TaskCreationFlow.Simple : TaskCreationFlow.Guided));
  }

  async ionViewWillEnter(): Promise<void> {
    this.appActions.setCurrentPage('settings');
    const { model } = await Device.getInfo();
    // read anew: a page that lay over this one may have changed them
    this.sections.set(this.offerSettings(model));
  }

  ngOnDestroy(): void {
    void this.localSettingsService.sendChanges();
  }

  private offerSettings(model?: string) {
    const state = this.store.getState();
    return settingSections(this.localSettingsService, {
      isKelvo: editionOf(state) === 'kelvo',
      isET51: model === 'ET51',
      isAndroid: Capacitor.getPlatform() === 'android',
      mayDuplicateForms: state.organisationState?.allowCompletedFormDuplication === true,
    });
  }

  protected chooseTheme(theme: UserThemePreference): void {
    this.theme.set(theme);
    void this.localSettingsService.saveUserThemePreference(theme);
    void this.localSettingsService.applyUsersThemePreference(theme);
  }

  protected chooseTaskCreationFlow(flow: TaskCreationFlow): void {
    this.taskCreationFlow.set(flow);
    void this.localSettingsService.saveUseSimplifiedTaskCreation(flow === TaskCreationFlow.Simple);
  }
}

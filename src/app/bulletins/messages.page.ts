import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { filter, pairwise, type Subscription } from 'rxjs';
import { AnalyticService } from '../notifications/analytic-service';
import { ConnectionCheck } from '../services/connection-check';
import { Modals } from '../services/modals';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { PullToRefreshComponent } from '../ui/pull-to-refresh.component';
import { readZoomScale } from '../ui/zoom-scale';
import { WorkflowActions } from '../workflow/workflow-actions';
import { type Bulletin, BulletinStatuses, BulletinType } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { MessageEditor } from './message-editor';
import { MessageItemComponent } from './message-item.component';
import { MessageSending } from './message-sending';
import { messagesOf, typeOfMessage } from './messages';
import { WorkflowMessageComponent } from './workflow-message.component';

const messageTypes = [
  { value: null, label: 'All' },
  { value: BulletinType.MANUAL_WEB, label: 'Manual From Web' },
  { value: BulletinType.MANUAL_MOBILE, label: 'Manual From Mobile' },
];

/** Messages and workflow items that concern the user. */
@Component({
  selector: 'app-messages',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonButton,
    IonContent,
    IonIcon,
    IonToolbar,
    MessageItemComponent,
    NoRowsComponent,
    PageHeadComponent,
    PullToRefreshComponent,
    WorkflowMessageComponent,
  ],
  templateUrl: './messages.page.html',
  styleUrl: './messages.page.scss',
})
export class MessagesPage {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  protected readonly messageEditor = inject(MessageEditor);
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);

  private readonly bulletins = this.store.selectSignal(state => state.bulletinState.bulletins);
  private readonly user = this.store.selectSignal(state => state.userState.user);
  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  private readonly fullBulletinList = computed(() => messagesOf(this.bulletins(), this.user(), this.staffList()));
  protected readonly listStatus = this.store.selectSignal(state => state.bulletinState.listStatus);
  protected readonly isSending = inject(MessageSending).isSending;
  protected readonly selectedType = signal(messageTypes[0]);
  protected readonly bulletinList = computed(() => {
    const { value } = this.selectedType();
    return value
      ? this.fullBulletinList().filter(bulletin => typeOfMessage(bulletin) === value)
      : this.fullBulletinList();
  });

  private readonly zoom = readZoomScale();
  protected readonly itemSize = 100 * this.zoom;
  protected readonly minBufferPx = 1560 * this.zoom;
  protected readonly maxBufferPx = 1800 * this.zoom;
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  private untilLeft?: Subscription;

  constructor() {
    inject(AnalyticService).setPageName('Action List Page');
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('messages');
  }

  ionViewDidEnter(): void {
    this.loadBulletins();
    this.untilLeft = this.store
      .select(state => state.bulletinState.numOfNewBulletin)
      .pipe(
        pairwise(),
        filter(([former, count]) => count > former),
      )
      .subscribe(() => this.loadBulletins());
  }

  ionViewWillLeave(): void {
    this.untilLeft?.unsubscribe();
  }

  protected readonly bulletinTrackFunction = (index: number, { bulletinId }: Bulletin) => bulletinId || index;

  protected loadBulletins(): void {
    this.bulletinActions.loadBulletins(this.store.getState().organisationState?.organisationId ?? 0, 0);
  }

  protected async chooseType(): Promise<void> {
    const alert = await this.alertController.create({
      header: 'Message Types',
      inputs: messageTypes.map(type => ({
        type: 'radio',
        label: type.label,
        value: type,
        checked: type === this.selectedType(),
      })),
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        { text: 'Ok', role: 'confirm' },
      ],
    });
    await alert.present();
    const { role, data } = await alert.onWillDismiss<{ values: (typeof messageTypes)[number] }>();
    if (role !== 'confirm' || !data?.values) return;
    this.selectedType.set(data.values);
    this.viewport()?.scrollToIndex(0);
  }

  protected async openMessage(message: Bulletin): Promise<void> {
    if (!this.connectionCheck.isOnline('view a message')) return;
    const load = async () => {
      const { ViewMessageComponent } = await import('./view-message.component');
      this.markBulletinAsRead(message);
      return ViewMessageComponent;
    };
    await this.modals.open('Message', load, { message });
  }

  protected openWorkflowBulletin({ formInstanceId, opensFormId, workflowContainerId }: Bulletin): void {
    this.appActions.setPreviousPage('messages');
    this.workflowActions.retrieveAndSelectWorkflowContainer(
      workflowContainerId!,
      formInstanceId ?? undefined,
      opensFormId ?? undefined,
      true,
    );
  }

  /** Only what was sent to the user alone: others have not seen the rest. */
  private markBulletinAsRead(message: Bulletin): void {
    const isOwn = !!message.targetUserId && message.targetUserId === this.user()?.userId;
    if (isOwn && message.status !== BulletinStatuses.READ) {
      this.bulletinActions.updateBulletinStatus(message, BulletinStatuses.READ);
    }
  }
}

import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { IonModalToken } from '@ionic/angular/common';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import dayjs from 'dayjs';
import { from, timer } from 'rxjs';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppStore } from '../store/app-store';
import { AvatarComponent } from '../ui/avatar.component';
import { FormatDistancePipe } from '../ui/format-distance.pipe';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { MissingPartComponent } from '../ui/missing-part.component';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { siteNameOf } from '../ui/site-name.pipe';
import type { Site } from './site';
import { SiteActions } from './site-actions';

/** People come and go while somebody looks at the list. */
const REFRESH_INTERVAL = 30_000;

/**
 * Who is on a site, for whoever has to find them all: the list keeps itself up to date, says when it cannot, and never
 * shows another site's people.
 */
@Component({
  selector: 'app-checkin-users',
  imports: [
    AvatarComponent,
    FormatDistancePipe,
    IonContent,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    LoadingSkeletonComponent,
    MissingPartComponent,
    ModalHeadComponent,
    NoRowsComponent,
  ],
  templateUrl: './checkin-users.component.html',
  styleUrl: './checkin-users.component.scss',
})
export class CheckinUsersComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);

  readonly selectedSite = input<Site | null>(null);
  private readonly currentSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly site = computed(() => this.selectedSite() ?? this.currentSite());

  protected readonly siteName = computed(() => {
    const site = this.site();
    return site ? siteNameOf(site) : '';
  });

  protected readonly view = signal<'users' | 'visitors'>('users');
  private readonly userData = this.store.selectSignal(state => state.siteState.checkinUserData);
  private readonly visitorData = this.store.selectSignal(state => state.siteState.checkinVisitorData);
  protected readonly users = lastOf(() => {
    const data = this.userData();
    return data?.siteId === this.site()?.siteId ? data : null;
  });
  protected readonly visitors = lastOf(() => {
    const data = this.visitorData();
    return data?.siteCode === this.site()?.siteCode ? data : null;
  });
  protected readonly isLoading = computed(() => {
    const data = this.view() === 'users' ? this.userData() : this.visitorData();
    return !data || data.news === 'awaited';
  });
  protected readonly checkInUsers = computed(() =>
    (this.users()?.checkInUsers ?? []).toSorted((one, other) => one.checkInTime - other.checkInTime),
  );
  protected readonly checkInVisitors = computed(() =>
    (this.visitors()?.checkInVisitors ?? []).toSorted((one, other) => one.whenVisited - other.whenVisited),
  );

  protected readonly useMiles = toSignal(from(inject(LocalSettingsService).getUseMilesInsteadOfKilometresSettings()), {
    initialValue: null,
  });

  constructor() {
    timer(0, REFRESH_INTERVAL)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.load());
  }

  protected load(): void {
    const site = this.site();
    if (!site) return;
    this.siteActions.loadCheckinUsers(site.siteId);
    if (site.siteCode) this.siteActions.loadCheckinVisitors(site.siteCode);
  }

  protected dateOf(moment: number): string {
    return dayjs(moment).format('dddd DD MMM h:mmA');
  }

  /** Somebody who did not check out has been there since another day. */
  protected timeOf(moment: number): string {
    const time = dayjs(moment);
    return time.format(time.isSame(dayjs(), 'day') ? 'hh:mmA' : 'hh:mmA, ddd DD MMM');
  }

  protected closeModal(): void {
    void this.ownModal.dismiss();
  }
}

/** Shows a list until the next one is there. */
const lastOf = <List>(source: () => List | null) =>
  linkedSignal<List | null, List | null>({ source, computation: (list, former) => list ?? former?.value ?? null });

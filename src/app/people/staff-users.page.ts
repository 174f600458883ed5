import { CdkVirtualForOf, CdkVirtualScrollableElement, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { DecimalPipe } from '@angular/common';
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ConnectionCheck } from '../services/connection-check';
import { Modals } from '../services/modals';
import { PopUpService } from '../services/pop-up-service';
import { UserModel } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { groupBy } from '../store/group-by';
import { searchBy } from '../store/search-by';
import { AfterPageDirective } from '../ui/after-page.directive';
import { AvatarComponent } from '../ui/avatar.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { onceOpen } from '../ui/once-open';
import { PageHeadComponent } from '../ui/page-head.component';
import { PullToRefreshComponent } from '../ui/pull-to-refresh.component';
import { RowHeightsDirective } from '../ui/row-heights.directive';
import { SearchFieldComponent } from '../ui/search-field.component';
import { readZoomScale } from '../ui/zoom-scale';
import { openStaff } from './open-staff';
import type { Staff } from './staff';
import { StaffActions } from './staff-actions';
import { StaffModel } from './staff-model';

interface Person {
  staff: Staff;
  supplierName: string | null;
}

/** Stands before the people of one supplier, or before the organisation's own. */
interface Heading {
  supplierId: number;
  title: string;
  staffCount: number;
}

const PERSON_HEIGHT = 110;
const HEADING_HEIGHT = 84;
/** In place of a supplier's id. */
const OWN_PEOPLE = -1;

const supplierIdOf = ({ staff }: Person) => ((staff.supplierId ?? 0) > 0 ? staff.supplierId! : OWN_PEOPLE);
const search = searchBy<Person>(({ staff, supplierName }) => `${StaffModel.displayName(staff)}\n${supplierName ?? ''}`);

/** Everybody who signs for the organisation, those of a supplier together. */
@Component({
  selector: 'app-staff-users',
  imports: [
    AfterPageDirective,
    AvatarComponent,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    DecimalPipe,
    IonButton,
    IonContent,
    IonIcon,
    NoRowsComponent,
    PageHeadComponent,
    PullToRefreshComponent,
    RowHeightsDirective,
    SearchFieldComponent,
  ],
  templateUrl: './staff-users.page.html',
  styleUrls: ['./people-list.scss', './staff-users.page.scss'],
})
export class StaffUsersPage {
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly modals = inject(Modals);
  private readonly popUpService = inject(PopUpService);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);

  protected readonly isKelvo = editionOf(this.store.getState()) === 'kelvo';
  private readonly organisation = this.store.selectSignal(({ organisationState }) => organisationState);
  protected readonly supplierLabel = computed(() => this.organisation()?.supplierLabel || 'Supplier');
  protected readonly requiresPin = computed(() => !this.isKelvo || !!this.organisation()?.useScheduledFormsInTeamMode);

  protected readonly staffList = this.store.selectSignal(({ staffState }) => staffState.staffList);
  protected readonly isMissing = this.store.selectSignal(({ staffState }) => staffState.isStaffListMissing);
  private readonly supplierList = this.store.selectSignal(({ supplierState }) => supplierState.supplierList);
  private readonly supplierNames = computed(
    () => new Map(this.supplierList()?.map(({ supplierId, name }) => [supplierId, name])),
  );
  private readonly people = computed(() =>
    (this.staffList() ?? []).map((staff): Person => ({
      staff,
      supplierName: this.supplierNames().get(staff.supplierId ?? 0) ?? null,
    })),
  );
  protected readonly searchTerm = signal('');
  protected readonly rows = computed(() => this.group(search(this.people(), this.searchTerm())));
  private readonly zoomScale = readZoomScale();
  protected readonly heights = computed(() =>
    this.rows().map(row => ('staff' in row ? PERSON_HEIGHT : HEADING_HEIGHT) * this.zoomScale),
  );
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  constructor() {
    onceOpen(() => this.load());
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('staff-users');
  }

  protected readonly keyOf = (_: number, row: Person | Heading) =>
    'staff' in row ? row.staff.staffId : `supplier ${row.supplierId}`;

  protected load(): void {
    const { organisationState } = this.store.getState();
    if (organisationState) this.staffActions.loadStaffList(organisationState.organisationId);
  }

  protected search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected async edit(staff: Staff): Promise<void> {
    const editor = await this.authorise();
    if (!editor) return;
    const { addEditStaff, roleIdsUserCanEdit } = UserModel.determineFeatureAccess(editor);
    const mayEdit = addEditStaff && roleIdsUserCanEdit.includes(staff.roleId || Configuration.TABLET_ROLE_ID);
    if (!mayEdit && editor.staffId !== staff.staffId) return this.refuse();
    await openStaff(this.modals, staff, this.userIdOf(editor));
  }

  /** Whoever works on a site is invited to an account of their own; in a kitchen, a name and a PIN are enough. */
  protected async add(): Promise<void> {
    if (!this.connectionCheck.isOnline('create a user')) return;
    const editor = await this.authorise();
    if (!editor) return;
    if (!UserModel.determineFeatureAccess(editor).addEditStaff) return this.refuse();
    const editorUserId = this.userIdOf(editor);
    if (!this.isKelvo) {
      const staff = StaffModel.newStaff(this.store.getState().organisationState!.organisationId);
      return openStaff(this.modals, staff, editorUserId);
    }
    const load = async () => (await import('./add-user.component')).AddUserComponent;
    const { role } = await this.modals.open('Invite New User', load, { editorUserId });
    // the server has put the newcomer on the list
    if (role === 'confirm') this.load();
  }

  /** Without a supplier among them, people need no headings. */
  private group(people: readonly Person[]): (Person | Heading)[] {
    if (people.every(person => supplierIdOf(person) === OWN_PEOPLE)) return [...people];
    const { tradingName, name } = this.organisation() ?? {};
    return [...groupBy(people, supplierIdOf)].flatMap(([supplierId, members]) => [
      {
        supplierId,
        title: this.supplierNames().get(supplierId) || tradingName || name || '',
        staffCount: members.length,
      },
      ...members,
    ]);
  }

  private authorise(): Promise<Staff | undefined> {
    const { staffState, userState } = this.store.getState();
    return StaffModel.getStaffPinAuthorise(!this.isKelvo, this.modals, staffState.staffList, userState.user?.staffId);
  }

  /** Who has no account acts under the one that is signed in. */
  private userIdOf({ userId }: Staff): number | undefined {
    return userId > 0 ? userId : this.store.getState().userState.user?.userId;
  }

  private refuse(): void {
    void this.popUpService.showAlert({
      header: 'Access Denied',
      message: "Sorry, you don't have access to edit this record",
      backdropDismiss: false,
      buttons: ['OK'],
    });
  }
}

import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonModalToken } from '@ionic/angular/common';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { StaffService } from './staff-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { AwaitedStaff } from './awaited-staff';
import { PinPadComponent } from './pin-pad.component';
import type { Staff } from './staff';
import { PinModeEnum, StaffModel } from './staff-model';
import { StaffRosterComponent } from './staff-roster.component';

const SIGNATURE_SHOWN_MSECS = 1000;

/**
 * Where a person proves by PIN who they are, or chooses a new PIN.
 * Closes with the staff member, or with the PIN where nobody was picked; without either when cancelled.
 */
@Component({
  selector: 'app-pin-entry',
  imports: [IonContent, ModalHeadComponent, PinPadComponent, StaffRosterComponent, TranslatePipe],
  templateUrl: './pin-entry.component.html',
  styleUrl: './pin-entry.component.scss',
})
export class PinEntryComponent {
  private readonly appActions = inject(AppActions);
  private readonly ownModal = inject(IonModalToken);
  private readonly staffService = inject(StaffService);
  private readonly store = inject(AppStore);

  readonly pinMode = input<PinModeEnum>(PinModeEnum.setUp);
  readonly title = input<string>();
  /** What the PIN must be, where it is not that of a staff member. */
  readonly existingPin = input<string | null>('');
  /** The user, where they need no PIN as soon as the roster has arrived and knows them. */
  readonly userStaffId = input<number | null>();

  protected readonly isLogIn = computed(() => this.pinMode() === PinModeEnum.logIn);
  private readonly isSigning = computed(
    () => this.pinMode() === PinModeEnum.signing || this.pinMode() === PinModeEnum.delete,
  );
  protected readonly showNames = computed(() => (this.isLogIn() || this.isSigning()) && !this.selectedStaff());
  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  /** With the PIN that was chosen elsewhere, once the server has told of it. */
  protected readonly selectedStaff = linkedSignal<Staff[] | null, Staff | null>({
    source: this.staffList,
    computation: (staffList, former) => {
      const selected = former?.value ?? null;
      // the list may have no signatures, of which one is being shown
      if (this.isConfirmed) return selected;
      return staffList?.find(({ staffId }) => staffId === selected?.staffId) ?? selected;
    },
  });
  protected readonly selectedName = computed(() => StaffModel.displayName(this.selectedStaff()));
  protected readonly showSignature = signal(false);
  protected readonly networkStatus = this.store.selectSignal(state => state.networkStatus);
  private isConfirmed = false;

  constructor() {
    inject(AwaitedStaff).renew();
    // whoever opened this page may have shown the overlay until the roster is there
    this.store
      .select(state => state.staffState.staffList)
      .pipe(takeUntilDestroyed())
      .subscribe(staffList => {
        if (!staffList) return;
        this.appActions.hideLoading();
        const user = staffList.find(({ staffId }) => staffId === this.userStaffId());
        if (user) void this.ownModal.dismiss(user, 'confirm');
      });
  }

  protected closePinPage(): void {
    void this.ownModal.dismiss();
  }

  protected async pinConfirmed(pin: string): Promise<void> {
    if (this.isConfirmed) return;
    this.isConfirmed = true;
    if (this.isSigning()) await this.showSigned();
    await this.ownModal.dismiss(this.selectedStaff() ?? pin, 'confirm');
  }

  /** From here on there is no way back: the page says that the record is signed. */
  private async showSigned(): Promise<void> {
    this.ownModal.canDismiss = async (_data, role) => role === 'confirm';
    const staff = this.selectedStaff()!;
    if (!staff.signature) {
      const [detail] = await firstValueFrom(this.staffService.getStaffDetail(staff.staffId));
      this.selectedStaff.set(detail ?? staff);
    }
    this.showSignature.set(true);
    await new Promise(resolve => setTimeout(resolve, SIGNATURE_SHOWN_MSECS));
  }
}

/*
 * Tells the user what came of scanning a QR code and offers the actions that fit. Three flags from
 * the opener decide the case, and a code with none of them set counts as free to assign. The
 * message, the icon and the menu all derive from those flags. Picking a menu entry dismisses the
 * modal with that entry's value, so the opener carries out the action, not this component.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { PopoverMenuComponent, type PopoverMenuItem } from '../ui/popover-menu.component';
import { QrCodeAssignmentChoice } from './equipment-codes';

/**
 * Builds a menu entry whose icon is a bare file name, so 'close' becomes
 * assets/icon/mdi/close.svg.
 */
const choice = (value: QrCodeAssignmentChoice, label: string, icon: string) => ({
  value,
  label,
  icon: `assets/icon/mdi/${icon}.svg`,
});

/** What a scanned QR code means for equipment, and what can be done about it; closes with the user's choice. */
@Component({
  selector: 'qr-code-assignment',
  imports: [IonIcon, PopoverMenuComponent],
  template: `
    <ion-icon [src]="'assets/icon/mdi/' + (isFree() ? 'qr_code' : 'error') + '.svg'" aria-hidden="true" />
    @if (alreadyAssigned()) {
      <p>
        QR code <b>{{ qrCode() }}</b> is already assigned to {{ holder() }}
      </p>
      <p>Please make sure you have the right equipment to scan.</p>
    } @else if (couldNotRead()) {
      <h2>QR code not recognised</h2>
      <p>
        The QR code couldn't be read. It might be dirty, damaged, or a type that is not supported by {{ productName }}.
        What would you like to do?
      </p>
    } @else if (offline()) {
      <p>No equipment found in local storage. Please check your internet connection.</p>
    } @else {
      <p>
        QR code <b>{{ qrCode() }}</b> is not assigned to any equipment yet.
      </p>
    }
    <popover-menu [items]="choices()" [onItemSelectCallback]="choose" />
  `,
  styles: `
    :host {
      display: block;
      padding-top: 24px;
      overflow-y: auto;
      text-align: center;
    }
    ion-icon {
      color: var(--ion-color-primary);
      font-size: 3rem;
    }
    h2,
    p {
      margin: 12px 24px;
      overflow-wrap: anywhere;
    }
    h2 {
      font-size: 1.125rem;
      font-weight: 650;
    }
    p {
      line-height: 1.45;
    }
  `,
})
export class QrCodeAssignmentComponent {
  private readonly modalController = inject(ModalController);

  /**
   * The modal's opener sets these inputs. The flags are not exclusive by type: the template tests
   * alreadyAssigned first, then couldNotRead, then offline, and shows the first that is true.
   */
  readonly qrCode = input<string | null>(null);
  readonly couldNotRead = input(false);
  readonly offline = input(false);
  readonly alreadyAssigned = input(false);
  /** Of the item that has the code already. */
  readonly equipmentName = input<string | null>();
  readonly equipmentPrimaryId = input<string | null>();

  /**
   * Read once when the component is created, so it does not follow a later change of the state.
   */
  protected readonly productName = editionOf(inject(AppStore).getState()) === 'kelvo' ? 'Kelvo' : 'Ostrel';
  /**
   * Free is what remains when no flag is set, so a new flag for another problem has to be added
   * here too, or the assign choices would show beside it.
   */
  protected readonly isFree = computed(() => !this.alreadyAssigned() && !this.couldNotRead() && !this.offline());
  /**
   * Without a name the id is left out as well. The name "Pump" with the id "P-7" gives "Pump
   * (P-7)", and without an id just "Pump".
   */
  protected readonly holder = computed(() => {
    const [name, primaryId] = [this.equipmentName(), this.equipmentPrimaryId()];
    if (!name) return 'a piece of equipment';
    return primaryId ? `${name} (${primaryId})` : name;
  });
  protected readonly choices = computed((): PopoverMenuItem[] => {
    // Being offline takes away the rescan for an unreadable code, but not for one that is already
    // assigned.
    const canRescan = this.alreadyAssigned() || (this.couldNotRead() && !this.offline());
    const choices = [
      ...(this.isFree()
        ? [
            choice(QrCodeAssignmentChoice.assignToExisting, 'Assign to existing equipment', 'search'),
            choice(QrCodeAssignmentChoice.assignToNew, 'Assign to new equipment', 'add'),
          ]
        : []),
      ...(canRescan
        ? [
            choice(
              QrCodeAssignmentChoice.rescan,
              this.alreadyAssigned() ? 'Scan another QR code' : 'Try scanning again',
              'qr_code',
            ),
          ]
        : []),
      choice(QrCodeAssignmentChoice.cancel, 'Cancel', 'close'),
    ];
    // Puts a separator before each entry, the first one included. A free code has three choices,
    // so the menu gets six items.
    return choices.flatMap(item => [{ separator: true }, item]);
  });

  /**
   * An arrow function in a field, because the template hands it over as a plain callback and a
   * method would lose its this. Cancel is dismissed with its own value like the other choices.
   */
  protected readonly choose = ({ value }: PopoverMenuItem) => void this.modalController.dismiss(value);
}

import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { MenuSheet } from '../ui/menu-sheet';
import type { Equipment } from './equipment';
import { EquipmentDetailsMoreOptionsEnum } from './equipment-details-options';

const item = (value: EquipmentDetailsMoreOptionsEnum, label: string, icon: string, endIcon?: string) => ({
  value,
  label,
  icon: `assets/icon/mdi/${icon}.svg`,
  endIcon: endIcon && `assets/icon/mdi/${endIcon}.svg`,
});
const separator = { separator: true, value: undefined };

/** Two buttons over the picture; the bar behind them shows as the picture fades, which the page says by `--faded`. */
@Component({
  selector: 'app-equipment-details-header-toolbar',
  imports: [IonIcon],
  template: `
    <button type="button" aria-label="Back" (click)="closeClick.emit()">
      <ion-icon src="assets/icon/mdi/arrow_back.svg" aria-hidden="true" />
    </button>
    <span aria-hidden="true">{{ equipment()?.name }}</span>
    <button type="button" aria-label="More options" [disabled]="!equipment()" (click)="openMoreMenu()">
      <ion-icon src="assets/icon/mdi/more_vert.svg" aria-hidden="true" />
    </button>
  `,
  styles: `
    :host {
      position: absolute;
      z-index: 10;
      inset: 0 0 auto;
      display: flex;
      align-items: center;
      gap: 12px;
      padding: calc(var(--ion-safe-area-top, 0px) + 4px) 12px 4px;
      border-bottom: 1px solid rgb(from var(--app-line) r g b / var(--faded, 0));
      background: rgb(from var(--app-surface) r g b / var(--faded, 0));
      /* the picture below takes the tap */
      pointer-events: none;
    }
    :host(.solid) {
      pointer-events: auto;
    }
    button {
      position: relative;
      display: grid;
      flex: none;
      width: 48px;
      height: 48px;
      border-radius: 50%;
      background: none;
      color: inherit;
      font-size: 1.5rem;
      pointer-events: auto;
      place-items: center;

      &::before {
        position: absolute;
        z-index: -1;
        inset: 2px;
        border-radius: 50%;
        background: var(--app-surface);
        box-shadow: 0 1px 6px rgb(0 0 0 / 30%);
        content: '';
        opacity: calc(1 - var(--faded, 0));
      }
    }
    ion-icon {
      font-size: min(1.5rem, 32px);
    }
    span {
      flex: 1;
      min-width: 0;
      overflow: hidden;
      font-size: min(1.0625rem, 26px);
      font-weight: 650;
      opacity: var(--faded, 0);
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class EquipmentDetailsHeaderToolbarComponent {
  private readonly menuSheet = inject(MenuSheet);

  readonly equipment = input<Equipment>();
  readonly isFoodSafetyEdition = input(false);
  readonly canEditFullEquipment = input(false);
  readonly closeClick = output<void>();
  readonly actionItemSelected = output<EquipmentDetailsMoreOptionsEnum>();

  protected async openMoreMenu(): Promise<void> {
    const plain = { componentProps: { title: '', closeButton: false } };
    const chosen = await this.menuSheet.choose('More options', this.items(), plain);
    if (chosen?.value !== undefined) this.actionItemSelected.emit(chosen.value);
  }

  private items() {
    const options = EquipmentDetailsMoreOptionsEnum;
    const canEdit = this.canEditFullEquipment();
    const sensorItems = [
      separator,
      this.equipment()?.sensorId
        ? item(options.removeSensor, 'Remove sensor', 'sensors_off')
        : item(options.addSensor, 'Add sensor', 'sensors'),
      item(options.sensorTroubleshooting, 'Sensor troubleshooting', 'troubleshoot', 'open_in_new'),
    ];
    return [
      ...(canEdit
        ? [
            item(options.editAllDetails, 'Edit all details', 'edit'),
            item(options.editKeyInformation, 'Edit key information', 'vpn_key'),
          ]
        : []),
      item(options.editOperationalDetails, 'Edit operational details', 'quick_reference'),
      ...(canEdit
        ? [
            item(options.rename, 'Rename', 'text_fields_alt'),
            item(options.addPhoto, 'Add photo', 'photo_camera'),
            item(options.assignQrCode, 'Assign QR code', 'qr_code'),
            item(options.move, 'Move', 'drive_file_move'),
          ]
        : []),
      separator,
      item(options.createNewTask, 'Add new task', 'task'),
      item(options.formLibrary, 'Form library', 'assignment'),
      ...(this.isFoodSafetyEdition() ? sensorItems : []),
    ];
  }
}

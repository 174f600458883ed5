import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { MenuSheet } from '../ui/menu-sheet';
import { PictureModals } from '../ui/picture-modals';
import { RowIconComponent } from '../ui/row-icon.component';
import { StatusPillComponent } from '../ui/status-pill.component';
import { type EquipmentQuickAccess, primaryIdOptions } from './equipment';
import { EquipmentDetailsMoreOptionsEnum } from './equipment-details-options';
import type { DisplayedEquipment } from './equipment-service';
import { EquipmentUtil } from './equipment-util';

const icon = (name: string) => `assets/icon/mdi/${name}.svg`;

/** An item's picture, which the page scrolls over, and what it is known by. */
@Component({
  selector: 'app-equipment-details-header',
  imports: [IonButton, IonIcon, RowIconComponent, StatusPillComponent],
  templateUrl: './equipment-details-header.component.html',
  styleUrl: './equipment-details-header.component.scss',
})
export class EquipmentDetailsHeaderComponent {
  private readonly menuSheet = inject(MenuSheet);
  private readonly pictureModals = inject(PictureModals);

  readonly equipment = input.required<DisplayedEquipment>();
  readonly equipmentQuickAccess = input<EquipmentQuickAccess[]>([]);
  readonly showAddImage = input(false);
  readonly actionItemSelected = output<EquipmentDetailsMoreOptionsEnum>();
  /** The initial id of a form. */
  readonly quickAccessItemSelected = output<number>();

  protected readonly defaultIcon = editionOf(inject(AppStore).getState()) === 'kelvo' ? 'front_loader' : 'kitchen';
  /** Undefined, too, when there is no such picture after all. */
  protected readonly iconUrl = linkedSignal(() => this.equipment().iconUrl);
  protected readonly primaryIdLabel = computed(
    () => (primaryIdOptions.find(({ value }) => value === this.equipment().primaryIdName) ?? primaryIdOptions[0]).label,
  );
  /** Undefined where the item is known by it. */
  protected readonly ownCode = computed(() => {
    const { linkingCode, primaryIdName } = this.equipment();
    return primaryIdName === 'linkingCode' ? undefined : linkingCode;
  });
  protected readonly status = computed(() => EquipmentUtil.statusDisplayValue(this.equipment().status));

  protected addImageClick(): void {
    this.actionItemSelected.emit(EquipmentDetailsMoreOptionsEnum.addPhoto);
  }

  protected viewEquipmentImage(url: string): void {
    void this.pictureModals.view(url, this.equipment().name, true);
  }

  protected async openQuickActionsMenu(): Promise<void> {
    const forms = this.equipmentQuickAccess()
      .map(({ displayName, formName, parentId }) => ({
        label: displayName || formName || '',
        icon: icon('description'),
        run: () => this.quickAccessItemSelected.emit(parentId),
      }))
      .filter(({ label }) => label);
    const action = (label: string, name: string, option: EquipmentDetailsMoreOptionsEnum) => ({
      label,
      icon: icon(name),
      run: () => this.actionItemSelected.emit(option),
    });
    const chosen = await this.menuSheet.choose('Access options', [
      ...forms,
      ...(forms.length ? [{ separator: true, run: undefined }] : []),
      action('Create task', 'task', EquipmentDetailsMoreOptionsEnum.createNewTask),
      action('Browse all forms', 'assignment', EquipmentDetailsMoreOptionsEnum.formLibrary),
    ]);
    chosen?.run?.();
  }
}

import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { AppStore } from '../store/app-store';
import { KVO_PRODUCT_CODE } from '../store/configuration';
import { findStatusPillType } from '../ui/status-pill-type';
import { type EquipmentEntry, isFolder } from './equipment-entries';
import { EquipmentService } from './equipment-service';
import { EquipmentUtil } from './equipment-util';

/** An item, with what it is known by and whether it can be used; or a category. */
@Component({
  selector: 'equipment-row',
  template: `
    <span class="picture">
      @if (iconUrl(); as url) {
        <img [src]="url" alt="" (error)="iconUrl.set(undefined)" />
      } @else {
        <i [style.mask-image]="drawing(item() ? defaultIcon : 'folder')"></i>
      }
    </span>
    <span class="name">{{ entry().name }}</span>
    @if (item(); as item) {
      <span class="facts">
        <small class="identifier">
          @if (showSystemId() || item.primaryIdValue) {
            <i [style.mask-image]="drawing(showSystemId() ? 'system-id' : item.identifierIcon)"></i>
            <span>{{ showSystemId() ? item.systemId : item.primaryIdValue }}</span>
          }
        </small>
        @if (status(); as status) {
          <small class="status" [class]="status.type">{{ status.label }}</small>
        }
      </span>
    } @else {
      <i class="arrow" [style.mask-image]="drawing('chevron_right')"></i>
    }
  `,
  styleUrl: './equipment-row.component.scss',
})
export class EquipmentRowComponent {
  private readonly equipmentService = inject(EquipmentService);

  readonly entry = input.required<EquipmentEntry>();
  /** In place of what the item is otherwise known by. */
  readonly showSystemId = input(false);

  protected readonly defaultIcon =
    inject(AppStore).getState().globalConstant?.product === KVO_PRODUCT_CODE ? 'front_loader' : 'kitchen';
  protected readonly item = computed(() => {
    const entry = this.entry();
    return isFolder(entry) ? null : this.equipmentService.prepareEquipmentForDisplay(entry);
  });
  /** Drawn by the browser itself: a long list has no time for components. */
  protected readonly drawing = (icon: string) => `url(assets/icon/mdi/${icon}.svg)`;
  /** Undefined, too, when there is no such picture after all. */
  protected readonly iconUrl = linkedSignal(() => this.item()?.iconUrl);
  protected readonly status = computed(() => {
    const label = EquipmentUtil.statusDisplayValue(this.item()?.status ?? '');
    return label && { label, type: findStatusPillType(label) };
  });
}

/*
 * Renders one entry as a row whose layout hangs on one derived value: `item` is null for a folder
 * and the prepared equipment otherwise. The picture and the status follow from `item`, so a new
 * `entry` refreshes both. A picture that fails to load gives way to the icon until `item` is
 * computed anew.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { RowIconComponent } from '../ui/row-icon.component';
import { findStatusPillType } from '../ui/status-pill-type';
import { type EquipmentEntry, isFolder } from './equipment-entries';
import { EquipmentService } from './equipment-service';
import { EquipmentUtil } from './equipment-util';

/** An item, with what it is known by and whether it can be used; or a category. */
@Component({
  selector: 'equipment-row',
  imports: [RowIconComponent],
  template: `
    <span class="picture">
      @if (iconUrl(); as url) {
        <img [src]="url" alt="" (error)="iconUrl.set(undefined)" />
      } @else {
        <row-icon [name]="item() ? defaultIcon : 'folder'" />
      }
    </span>
    <span class="name" [class.folder]="!item()">{{ entry().name }}</span>
    @if (item(); as item) {
      <span class="facts">
        <small class="identifier">
          @if (showSystemId() || item.primaryIdValue) {
            <row-icon [name]="showSystemId() ? 'system-id' : item.identifierIcon" />
            <span>{{ showSystemId() ? item.systemId : item.primaryIdValue }}</span>
          }
        </small>
        @if (status(); as status) {
          <small class="status" [class]="status.type">{{ status.label }}</small>
        }
      </span>
    } @else {
      <row-icon class="arrow" name="chevron_right" />
    }
  `,
  styleUrl: './equipment-row.component.scss',
})
export class EquipmentRowComponent {
  private readonly equipmentService = inject(EquipmentService);

  /**
   * Angular throws when a required input is read before the parent has set it, so it is read
   * inside computed values and not while the class is being constructed.
   */
  readonly entry = input.required<EquipmentEntry>();
  /** In place of what the item is otherwise known by. */
  readonly showSystemId = input(false);

  /**
   * Worked out once for each row: a later change of the store does not reach a row that already
   * exists.
   */
  protected readonly defaultIcon = editionOf(inject(AppStore).getState()) === 'kelvo' ? 'front_loader' : 'kitchen';
  protected readonly item = computed(() => {
    const entry = this.entry();
    return isFolder(entry) ? null : this.equipmentService.prepareEquipmentForDisplay(entry);
  });
  /** Undefined, too, when there is no such picture after all. */
  protected readonly iconUrl = linkedSignal(() => this.item()?.iconUrl);
  protected readonly status = computed(() => {
    const label = EquipmentUtil.statusDisplayValue(this.item()?.status ?? '');
    return label && { label, type: findStatusPillType(label) };
  });
}

import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { OpenFormBehindAction } from '../bulletins/open-form-behind-action';
import type { Equipment } from '../equipment/equipment';
import { EquipmentActions } from '../equipment/equipment-actions';
import { EquipmentRowComponent } from '../equipment/equipment-row.component';
import { EquipmentService } from '../equipment/equipment-service';
import { FormOpening } from '../forms/engine/form-opening';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { findBy } from '../store/find-by';
import { RowIconComponent } from '../ui/row-icon.component';
import type { Task } from './task';
import { taskParentTypeToIcon } from './task-icons';

const findByPlantId = findBy<Equipment, 'plantId'>('plantId');

const kinds: Partial<Record<number, string>> = {
  [Configuration.ANSWER_PARENT_TYPE_ID]: 'Answer',
  [Configuration.INCIDENT_PARENT_TYPE_ID]: 'Incident',
  [Configuration.FORM_INSTANCE_PARENT_TYPE_ID]: 'Form instance',
  [Configuration.FORM_PARENT_TYPE_ID]: 'Form',
  [Configuration.SENSOR_READING_PARENT_TYPE_ID]: 'Sensor reading',
};

/** What a task is about; a tap opens it. */
@Component({
  selector: 'app-task-parent-display',
  imports: [EquipmentRowComponent, NgTemplateOutlet, RowIconComponent],
  template: `
    @if (open(); as open) {
      <button type="button" class="card" (click)="open()"><ng-container [ngTemplateOutlet]="content" /></button>
    } @else if (isEquipment() || kind()) {
      <div class="card"><ng-container [ngTemplateOutlet]="content" /></div>
    }

    <ng-template #content>
      @if (equipment(); as equipment) {
        <equipment-row [entry]="equipment" />
      } @else if (isEquipment()) {
        Equipment not available
      } @else {
        <row-icon [name]="icon()" />
        <span>{{ parentId() ? task()?.parentName || 'Unknown Parent' : kind() + ' not available' }}</span>
      }
    </ng-template>
  `,
  styles: `
    :host {
      display: block;
    }
    .card {
      display: flex;
      align-items: center;
      gap: 12px;
      box-sizing: border-box;
      width: 100%;
      min-height: 56px;
      padding: 8px 14px;
      border: 1px solid var(--app-line);
      border-radius: 12px;
      background: var(--app-surface);
      color: inherit;
      font: inherit;
      text-align: start;
    }
    equipment-row {
      flex: 1;
      min-width: 0;
    }
    row-icon {
      flex: none;
      color: var(--app-muted);
      font-size: 1.5rem;
    }
    span {
      display: -webkit-box;
      overflow: hidden;
      font-weight: 600;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class TaskParentDisplayComponent {
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentService = inject(EquipmentService);
  private readonly formOpening = inject(FormOpening);
  private readonly openFormBehindAction = inject(OpenFormBehindAction);
  private readonly router = inject(Router);
  private readonly equipmentList = inject(AppStore).selectSignal(state => state.equipmentState.equipment);

  readonly parentId = input<number | null>();
  readonly parentTypeId = input<number | null>();
  readonly task = input<Task | null>();
  readonly allowParentOpen = input(true);

  protected readonly isEquipment = computed(() => this.parentTypeId() === Configuration.EQUIPMENT_PARENT_TYPE_ID);
  protected readonly equipment = computed(() =>
    this.isEquipment() ? findByPlantId(this.equipmentList(), this.parentId() ?? 0) : undefined,
  );
  protected readonly kind = computed(() => kinds[this.parentTypeId() ?? 0]);
  protected readonly icon = computed(() => taskParentTypeToIcon(this.parentTypeId(), false));

  /** Undefined where there is nothing to open. */
  protected readonly open = computed((): (() => void) | undefined => {
    const [parentId, task, equipment] = [this.parentId(), this.task(), this.equipment()];
    if (!this.allowParentOpen() || !parentId) return undefined;
    switch (this.parentTypeId()) {
      case Configuration.EQUIPMENT_PARENT_TYPE_ID:
        return equipment ? () => this.openEquipment(equipment) : undefined;
      case Configuration.ANSWER_PARENT_TYPE_ID:
      case Configuration.FORM_INSTANCE_PARENT_TYPE_ID:
        return task ? () => void this.openFormBehindAction.openFIFromAction(null, task) : undefined;
      case Configuration.FORM_PARENT_TYPE_ID:
        return () => {
          const previousPage = this.router.url;
          this.formOpening.openFormFromFormId(parentId, null, task?.workflowContainerId, { previousPage });
        };
      default:
        return undefined;
    }
  });

  private openEquipment(equipment: Equipment): void {
    this.equipmentActions.editEquipment(equipment);
    this.equipmentService.openEquipmentDetailsPage(equipment);
  }
}

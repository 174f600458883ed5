import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { AppStore } from '../../store/app-store';
import { findEquipment } from '../engine/display-values';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { EquipmentChoiceComponent } from './equipment-choice.component';

/** Takes one item of equipment, from a list that opens by itself where nothing is chosen yet. */
@Component({
  selector: 'app-plant-list-answer',
  imports: [AnswerFrameComponent, EquipmentChoiceComponent],
  template: `
    <app-answer-frame
      [disableSave]="!selectedItem() || !hasChanged()"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <app-equipment-choice
        [equipment]="selectedItem()"
        [readOnly]="field.readOnly"
        (picked)="selectEquipment($event)"
      />
    </app-answer-frame>
  `,
})
export class PlantListAnswerComponent extends AnswerCommonComponent {
  private readonly store = inject(AppStore);

  private readonly equipment = this.store.selectSignal(({ equipmentState }) => equipmentState.equipment);
  private readonly picked = signal<Equipment | null>(null);
  protected readonly selectedItem = computed(
    () => this.picked() ?? findEquipment(this.equipment(), Number(this.field.fieldData)),
  );
  private readonly choice = viewChild.required(EquipmentChoiceComponent);

  constructor() {
    super();
    if (!this.field.fieldData && !this.field.readOnly) {
      inject(IonModalToken).addEventListener('didPresent', () => void this.choice().open(), { once: true });
    } else if (!this.equipment()) {
      inject(EquipmentActions).loadEquipmentList(this.store.getState().organisationState!.organisationId);
    }
  }

  protected selectEquipment(equipment: Equipment): void {
    this.picked.set(equipment);
    this.hasChanged.set(true);
  }

  protected update(): void {
    this.save(this.selectedItem()!);
  }
}

import { computed, Directive, input } from '@angular/core';
import type { EquipmentFormSection } from '../equipment-core-fields';
import type { EquipmentFormGroup } from './equipment-tree-building-service';

/** One page of the equipment editor: its group of the form, and the sections that it shows of that. */
@Directive()
export abstract class EquipmentSection {
  readonly formGroup = input.required<EquipmentFormGroup>();
  readonly formConfig = input.required<EquipmentFormSection[]>();
  protected readonly fields = computed(() => this.formConfig().flatMap(({ fields }) => fields));
}

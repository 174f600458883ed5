/*
 * Shows the path of the chosen category on a button and lets the user pick another in a dialog.
 * The number held by the control is the category's id; the path is worked out from it and the
 * categories in the store, so it is recomputed when either changes. A pick travels from
 * EquipmentPicker into two controls of the same form group, the name first and then the id.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../../store/app-store';
import { FormField } from '../../ui/form-field';
import { EquipmentPicker } from '../equipment-picker';
import { EquipmentTreeBuildingService } from './equipment-tree-building-service';

/** The category of an item, shown with those around it. Its name goes into the control "categoryName". */
@Component({
  selector: 'category-input',
  imports: [IonIcon],
  template: `
    <label class="required" [for]="inputId()" [id]="inputId() + 'Label'">{{ label() }}</label>
    <button
      type="button"
      class="box"
      aria-haspopup="dialog"
      [id]="inputId()"
      [class.invalid]="inputIsInvalid()"
      [attr.aria-labelledby]="inputId() + 'Label ' + inputId() + 'Value'"
      (click)="openCategoryList()"
    >
      <span [id]="inputId() + 'Value'"
        ><bdi>{{ displayedCategoryPath() }}</bdi></span
      >
      <ion-icon src="assets/icon/mdi/keyboard_arrow_down.svg" aria-hidden="true" />
    </button>
  `,
  styleUrl: '../../ui/form-field.scss',
  styles: `
    /* cut at its start, so that the category's own name can be read */
    span {
      flex: 1;
      min-width: 0;
      padding-inline: 0 14px;
      overflow: hidden;
      direction: rtl;
      text-align: left;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    ion-icon {
      margin-inline: 8px 12px;
    }
  `,
})
export class CategoryInputComponent extends FormField<number> {
  private readonly equipmentPicker = inject(EquipmentPicker);
  private readonly equipmentTreeBuildingService = inject(EquipmentTreeBuildingService);
  private readonly categories = inject(AppStore).selectSignal(state => state.equipmentState.equipmentCategories);

  protected readonly displayedCategoryPath = computed(() =>
    this.equipmentTreeBuildingService.buildBreadcrumbDisplay(this.value(), this.categories()),
  );

  protected async openCategoryList(): Promise<void> {
    const category = await this.equipmentPicker.pickCategory(this.value());
    // Closing the dialog without a choice leaves both controls as they were, and neither is marked
    // as changed.
    if (!category) return;
    // This control must exist in the group beside the one for the id, or the next line throws.
    const name = this.formGroup()!.controls['categoryName'];
    name.setValue(category.name);
    name.markAsDirty();
    // The picked entry carries the category's id as plantId. It is entered last, so that whatever
    // reacts to the new id already finds the matching name.
    this.enter(category.plantId);
  }
}

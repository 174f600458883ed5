import { Component, computed, inject } from '@angular/core';
import { listSuppliers } from '../../people/listed-person';
import { NoSuppliersComponent } from '../../people/no-suppliers.component';
import { AppStore } from '../../store/app-store';
import { ChoiceListComponent } from '../../ui/choice-list.component';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes one supplier with a tap. */
@Component({
  selector: 'app-supplier-list-answer',
  imports: [AnswerFrameComponent, ChoiceListComponent, NoSuppliersComponent],
  template: `
    <app-answer-frame
      [scrolls]="false"
      [disableSave]="!keepsValue()"
      [hasExistingAnswer]="!!field.fieldData"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <app-choice-list
        [choices]="people()"
        [selectedIds]="selectedIds"
        [readOnly]="field.readOnly"
        (picked)="save($event)"
      >
        <no-suppliers />
      </app-choice-list>
    </app-answer-frame>
  `,
})
export class SupplierListAnswerComponent extends AnswerCommonComponent {
  private readonly supplierList = inject(AppStore).selectSignal(state => state.supplierState.supplierList);
  protected readonly people = computed(() => this.supplierList() && listSuppliers(this.supplierList()!));
  protected readonly selectedIds = this.field.fieldData ? [Number(this.field.fieldData)] : [];
  protected readonly selectedItem = computed(() =>
    this.supplierList()?.find(({ supplierId }) => supplierId === this.selectedIds[0]),
  );

  protected update(): void {
    this.save(this.selectedItem());
  }
}

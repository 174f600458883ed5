import { formatDate } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { CoreFieldType, CustomFieldType } from '../store/custom-field-value';
import { FormSectionInputComponent } from '../ui/form-section-input.component';
import { CustomFieldActions } from './custom-field-actions';
import type { Equipment } from './equipment';
import type { EquipmentFormField } from './equipment-core-fields';
import { EquipmentTreeBuildingService } from './form/equipment-tree-building-service';
import { LimitsWarningsInputComponent } from './form/limits-warnings-input.component';

/** These stand elsewhere on the page, by their controls. */
const shownElsewhere = new Set(['name', 'tags', 'attachments', 'primaryIdName', 'qrCode', 'description']);

/** What an item's editor holds, section by section, to read. */
@Component({
  selector: 'equipment-details-read-only-sections',
  imports: [FormSectionInputComponent, LimitsWarningsInputComponent],
  template: `
    @for (section of sections(); track section.id) {
      <form-section-input [title]="section.title">
        @if (section.id === 'limits') {
          <limits-warnings-input [limits]="equipment().entityLimit" />
        } @else {
          <dl>
            @for (row of section.rows; track row.name) {
              <div [class.path]="row.name === 'categoryId'">
                <dt>
                  {{ row.label }}
                  @if (row.isPrimaryId) {
                    <small>PRIMARY ID</small>
                  }
                </dt>
                <dd>
                  <bdi>{{ row.text ?? '—' }}</bdi>
                  @if (row.text !== null && row.unit) {
                    <small>{{ row.unit }}</small>
                  }
                </dd>
              </div>
            }
          </dl>
        }
      </form-section-input>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--app-gap);
    }
    dl {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(14rem, 100%), 1fr));
      gap: 16px;
      margin: 0;
    }
    div {
      min-width: 0;
    }
    .path {
      grid-column: 1 / -1;

      /* of a long one, the end tells more */
      dd {
        overflow: hidden;
        direction: rtl;
        text-align: left;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
    }
    dt {
      color: var(--app-muted);
      font-size: 0.875rem;

      small {
        margin-inline-start: 4px;
        padding: 2px 7px;
        border-radius: 10px;
        background: var(--status-pill-neutral);
        color: var(--ion-text-color);
        font-size: 0.6875rem;
        font-weight: 650;
        white-space: nowrap;
      }
    }
    dd {
      margin: 2px 0 0;
      font-weight: 600;
      overflow-wrap: anywhere;
      white-space: pre-line;

      small {
        margin-inline-start: 4px;
        color: var(--app-muted);
      }
    }
  `,
})
export class EquipmentDetailsReadOnlySectionsComponent {
  private readonly formBuilder = inject(EquipmentTreeBuildingService);
  private readonly store = inject(AppStore);

  readonly equipment = input.required<Equipment>();
  readonly useMilesInsteadOfKilometres = input(false);

  private readonly customFields = this.store.selectSignal(state => state.customFieldState.customFields);
  private readonly categories = this.store.selectSignal(state => state.equipmentState.equipmentCategories);
  private readonly suppliers = this.store.selectSignal(state => state.supplierState.supplierList);
  private readonly structure = computed(() => this.formBuilder.buildFormStructure(this.customFields()));
  protected readonly sections = computed(() => {
    const equipment = this.equipment();
    const structure = this.formBuilder.showHideSectionFields(equipment, null, this.structure(), false);
    const form = this.formBuilder.initForm(structure, equipment, this.useMilesInsteadOfKilometres());
    return structure.sections
      .map(({ id, title, fields }) => {
        const { value } = form.controls[this.formBuilder.getFormSectionName(id)];
        const rows = fields
          .filter(({ formControlName }) => !shownElsewhere.has(formControlName))
          .filter(field => !field.skipGenericCustomFieldTemplate || field.formControlName === 'categoryId')
          .map(field => ({
            name: field.formControlName,
            label: field.label,
            text: this.textOf(field, value[field.formControlName]),
            unit: value[`${field.formControlName}_unit`],
            isPrimaryId: equipment.primaryIdName === field.variableMapping,
          }));
        return { id, title, rows };
      })
      .filter(({ id, rows }) => rows.length || id === 'limits');
  });

  constructor() {
    if (!this.customFields()) inject(CustomFieldActions).loadCustomFields(Configuration.EQUIPMENT_PARENT_TYPE_ID);
  }

  /** Null where there is nothing. */
  private textOf({ formControlName, type, precision }: EquipmentFormField, value: unknown): string | null {
    if (formControlName === 'categoryId') {
      return this.formBuilder.buildBreadcrumbDisplay(value as number | null, this.categories());
    }
    if (value === null || value === '') return null;
    switch (type) {
      case CustomFieldType.numeric:
        return formatNumber(value, precision);
      case CustomFieldType.date:
        return value ? formatDate(value as string | number, 'd MMMM yyyy', 'en-US') : null;
      case CoreFieldType.modalList:
        return this.nameOfSupplier(value as number);
      default:
        return value ? String(value) : null;
    }
  }

  /** Nothing is said until the suppliers are known. */
  private nameOfSupplier(id: number): string | null {
    const suppliers = this.suppliers();
    return suppliers ? (suppliers.find(({ supplierId }) => supplierId === id)?.name ?? null) : '';
  }
}

/** As people of the device's language write it; nothing for what is no number. */
function formatNumber(value: unknown, precision?: number): string {
  const number = typeof value === 'string' && !value.trim() ? NaN : Number(value);
  if (Number.isNaN(number)) return '';
  const maximumFractionDigits = precision === undefined ? undefined : Math.min(20, Math.max(0, Math.floor(precision)));
  return new Intl.NumberFormat(undefined, { maximumFractionDigits }).format(number);
}

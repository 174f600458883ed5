/*
 * Lays out the remaining sections as collapsible blocks, the first of them open, and feeds their
 * inputs with options. Limits get a component of their own that receives the current value of the
 * control; other fields are edited in place. The form is the shared state: the chosen primary
 * identifier is read back from it, which moves the badge to another field as soon as the choice
 * changes.
 */
import { Component, inject, Injector, type OnInit, type Signal } from '@angular/core';
import { selectSupplierOptions } from '../../people/supplier-options';
import { AppStore } from '../../store/app-store';
import { followForm } from '../../ui/follow-form';
import type { SelectOption } from '../../ui/form-field-config';
import { FormInputComponent } from '../../ui/form-input.component';
import { FormSectionInputComponent } from '../../ui/form-section-input.component';
import { type EntityLimit, ownershipOptions, primaryIdOptions } from '../equipment';
import { EquipmentSection } from './equipment-section';
import { LimitsWarningsInputComponent } from './limits-warnings-input.component';

/**
 * Keyed by the names that createOptions is called with. The spreads turn the readonly lists into
 * the mutable arrays that SelectOption[] asks for.
 */
const fixedOptions: Record<string, SelectOption[]> = {
  primaryIdOptions: [...primaryIdOptions],
  ownershipOptions: [...ownershipOptions],
};
/**
 * One shared array, so that repeated calls for an unknown name return the same reference.
 */
const none: SelectOption[] = [];

/** Everything about an item that has no page of its own. */
@Component({
  selector: 'equipment-optional-details',
  imports: [FormInputComponent, FormSectionInputComponent, LimitsWarningsInputComponent],
  template: `
    <h2>Operational details</h2>
    <p>Completing additional fields helps maintain safety standards and operational efficiency.</p>
    @let form = formGroup();
    @for (section of formConfig(); track section.id) {
      <form-section-input [title]="section.title" [isOpen]="$first">
        <div>
          @for (field of section.fields; track field.formControlName) {
            @if (field.type === 'limits') {
              <limits-warnings-input [limits]="limits()" />
            } @else {
              <form-input
                badgeText="PRIMARY ID"
                [formGroup]="form"
                [field]="field"
                [showBadge]="field.variableMapping === primaryIdName()"
                [createOptions]="createOptions"
              />
            }
          }
        </div>
      </form-section-input>
    }
  `,
  styleUrls: ['../../tasks/task-editor.scss', './equipment-section.scss'],
  styles: `
    div {
      display: grid;
      gap: 20px;
    }
  `,
})
export class EquipmentOptionalDetailsComponent extends EquipmentSection implements OnInit {
  private readonly injector = inject(Injector);
  private readonly supplierOptions = selectSupplierOptions(inject(AppStore));

  /**
   * Both signals are assigned in ngOnInit, because the required input formGroup cannot be read
   * while the component is being constructed.
   */
  protected primaryIdName!: Signal<string>;
  protected limits!: Signal<EntityLimit | null>;

  ngOnInit(): void {
    const { primaryIdName, entityLimits } = this.formGroup().controls;
    // The injector is handed over since ngOnInit runs outside an injection context. With "vin"
    // chosen, the field whose variableMapping is "vin" carries the badge.
    this.primaryIdName = followForm(primaryIdName, () => primaryIdName.value, this.injector);
    this.limits = followForm(entityLimits, () => entityLimits.value, this.injector);
  }

  /**
   * An arrow function, so that it keeps its "this" when passed to form-input. Suppliers are read
   * from the signal on each call, so a list that loads later is picked up.
   */
  protected readonly createOptions = (name: string) =>
    name === 'suppliers' ? this.supplierOptions() : (fixedOptions[name] ?? none);
}

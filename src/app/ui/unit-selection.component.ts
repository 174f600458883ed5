import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { UnitHelper } from '../store/custom-field-value';
import type { SelectOption } from './form-field-config';
import { MenuSheet } from './menu-sheet';

/** The unit at the end of a number field; where there are several, a tap offers them. */
@Component({
  selector: 'unit-selection',
  imports: [IonIcon],
  template: `
    @if (shouldShowDropdown()) {
      <button
        type="button"
        aria-haspopup="dialog"
        [attr.aria-label]="'Unit: ' + currentUnit()?.label"
        (click)="onUnitClick()"
      >
        {{ currentUnit()?.label }}
        <ion-icon src="assets/icon/mdi/keyboard_arrow_down.svg" aria-hidden="true" />
      </button>
    } @else if (currentUnit()) {
      <span>{{ currentUnit()?.label }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-self: stretch;
    }
    button,
    span {
      display: flex;
      align-items: center;
      gap: 4px;
      min-width: 44px;
      padding: 0 14px;
      border: 0;
      border-inline-start: 1px solid var(--app-line);
      border-start-end-radius: 11px;
      border-end-end-radius: 11px;
      background: var(--ion-background-color);
      color: var(--app-muted);
      font: inherit;
    }
    button {
      color: inherit;
      cursor: pointer;
    }
  `,
})
export class UnitSelectionComponent {
  private readonly menuSheet = inject(MenuSheet);

  /** Joined by "|". */
  readonly availableUnits = input<string | null>();
  readonly control = input<FormControl<string | null> | null>();
  readonly selectedUnit = input<SelectOption<string> | null>();
  readonly readonly = input(false);
  readonly unitChanged = output<SelectOption<string>>();

  private readonly unitOptions = computed(() => UnitHelper.buildUnitOptions(this.availableUnits()));
  protected readonly currentUnit = linkedSignal(
    (): SelectOption<string> | undefined => this.selectedUnit() ?? this.unitOptions()[0],
  );
  protected readonly shouldShowDropdown = computed(() => this.unitOptions().length > 1 && !this.readonly());

  protected async onUnitClick(): Promise<void> {
    const items = this.unitOptions().map(unit => ({
      label: unit.label,
      value: unit,
      selected: unit.value === this.currentUnit()?.value,
    }));
    const chosen = await this.menuSheet.choose('Choose unit', items);
    if (!chosen) return;
    this.currentUnit.set(chosen.value);
    this.control()?.setValue(chosen.value.value);
    this.unitChanged.emit(chosen.value);
  }
}

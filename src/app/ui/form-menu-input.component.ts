import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FormField } from './form-field';
import { MenuSheet } from './menu-sheet';

export interface FormMenuOption {
  label: string;
  value: string | null;
  icon?: string;
  /** Of the icon. */
  color?: string;
}

const itemLabelStyle = { color: 'var(--ion-text-color)' };

/** One of a few choices, each with an icon, from a sheet below. */
@Component({
  selector: 'form-menu-input',
  imports: [IonIcon],
  template: `
    <label [for]="inputId()" [class.required]="required()">{{ label() }}</label>
    <button
      type="button"
      role="combobox"
      class="box"
      aria-haspopup="dialog"
      aria-expanded="false"
      [id]="inputId()"
      [attr.aria-controls]="inputId() + 'Sheet'"
      [attr.aria-required]="required()"
      [attr.aria-invalid]="inputIsInvalid()"
      [class.invalid]="inputIsInvalid()"
      [disabled]="isFixed()"
      (click)="choose()"
    >
      @if (chosen()?.icon; as icon) {
        <ion-icon [src]="icon" [style.color]="chosen()?.color" aria-hidden="true" />
      }
      <span>{{ chosen()?.label ?? (value() || placeholder()) }}</span>
      @if (!isFixed()) {
        <ion-icon src="assets/icon/mdi/keyboard_arrow_down.svg" aria-hidden="true" />
      }
    </button>
  `,
  styleUrl: './form-field.scss',
  styles: `
    .box {
      gap: 10px;
      padding: 0 12px 0 14px;
    }
    span {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class FormMenuInputComponent extends FormField<string> {
  private readonly menuSheet = inject(MenuSheet);

  readonly options = input.required<FormMenuOption[]>();
  readonly placeholder = input('');
  /** Of the sheet, in place of the label. */
  readonly menuTitle = input<string>();

  /** One choice is none. */
  protected readonly isFixed = computed(() => this.isDisabled() || this.options().length < 2);
  protected readonly chosen = computed(() => this.options().find(({ value }) => value === this.value()));

  protected async choose(): Promise<void> {
    const items = this.options().map(option => ({ ...option, itemLabelStyle, selected: option === this.chosen() }));
    const item = await this.menuSheet.choose(this.menuTitle() ?? this.label(), items, { id: `${this.inputId()}Sheet` });
    if (item) this.enter(item.value);
  }
}

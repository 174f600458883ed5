import { booleanAttribute, Component, input, output } from '@angular/core';

/** One field of a record that is edited field by field: what it holds, and a tap that edits it. */
@Component({
  selector: 'record-field',
  template: `
    <button type="button" [disabled]="readOnly()" [class.selected]="selected()" (click)="edited.emit()">
      <small>{{ label() }}{{ required() ? ' *' : '' }}</small>
      @if (value()) {
        <span>{{ value() }}</span>
      } @else if (!readOnly()) {
        <span class="placeholder">{{ placeholder() }}</span>
      }
      @if (error()) {
        <span class="error" role="alert">{{ error() }}</span>
      }
    </button>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
    }
    button {
      display: grid;
      flex: 1;
      align-content: center;
      gap: 2px;
      min-width: 0;
      min-height: 60px;
      padding: 10px 16px;
      border: 0;
      border-radius: calc(var(--app-radius) - 1px);
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
      overflow-wrap: anywhere;
      white-space: pre-line;

      &.selected {
        outline: 2px solid var(--ion-color-primary);
        outline-offset: -2px;
      }
    }
    small,
    .placeholder {
      color: var(--app-muted);
    }
    small {
      font-size: 0.8125rem;
    }
    .error {
      color: var(--app-mandatory);
      font-size: 0.875rem;
    }
  `,
})
export class RecordFieldComponent {
  readonly label = input.required<string>();
  readonly value = input<string | null>();
  readonly placeholder = input('');
  readonly required = input(false, { transform: booleanAttribute });
  readonly readOnly = input(false, { transform: booleanAttribute });
  /** Marks the field that was edited last. */
  readonly selected = input(false);
  /** Why the record cannot be saved like this. */
  readonly error = input<string | null>();
  readonly edited = output<void>();
}

import { booleanAttribute, Component, input, output } from '@angular/core';
import { FormIconComponent } from '../ui/form-icon.component';
import { RowIconComponent } from '../ui/row-icon.component';

const stateIcons = {
  'To do': 'circle',
  Started: 'pause_circle-fill',
  Complete: 'check_circle',
  Submitted: 'pending',
  Approved: 'verified',
  Declined: 'cancel-fill',
  Pinned: 'keep',
};
export type WorkRowState = keyof typeof stateIcons;

/** An entry of the day's work: what it is, how it stands, and between the tags when it is due. */
@Component({
  selector: 'app-work-row',
  imports: [FormIconComponent, RowIconComponent],
  template: `
    <button
      type="button"
      [class.done]="isDone()"
      [class.coloured]="colour()"
      [class]="mark()"
      [style.--colour]="colour()"
      (click)="itemClicked.emit()"
    >
      <span class="tile"><app-form-icon [icon]="icon()" /></span>
      <span class="text">
        <small><ng-content /></small>
        <strong>{{ name() }}</strong>
        @if (detail()) {
          <small>{{ detail() }}</small>
        }
      </span>
      @if (state(); as state) {
        <span class="state {{ state }}" role="img" [attr.aria-label]="state">
          <row-icon [name]="stateIcons[state]" />
        </span>
      }
    </button>
  `,
  styleUrl: './work-row.component.scss',
})
export class WorkRowComponent {
  readonly icon = input.required<string | null | undefined>();
  /** Of the tile behind the icon; grey without one. */
  readonly colour = input<string | null>();
  readonly name = input.required<string | null | undefined>();
  readonly detail = input('');
  readonly state = input<WorkRowState | null>(null);
  readonly isDone = input(false, { transform: booleanAttribute });
  /** A folded corner: something on it wants to be read, or to be done. */
  readonly mark = input<'note' | 'action' | null>(null);
  readonly itemClicked = output();

  protected readonly stateIcons = stateIcons;
}

import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';
import { findStatusPillType, statusPillBackgroundColours, StatusPillLabel } from './status-pill-type';

/** The labels on a ground that is light in the dark theme too. */
const labelsOnLight: string[] = [StatusPillLabel.ToDo, StatusPillLabel.Inactive];

/** A record's status in a word, on the colour of its kind; as a button it opens the choice of another status. */
@Component({
  selector: 'app-status-pill',
  imports: [IonIcon],
  template: `
    @if (text()) {
      @if (variant() === 'button') {
        <button
          type="button"
          [disabled]="disabled()"
          [style.background]="background()"
          [style.color]="colour()"
          (click)="onButtonClick()"
        >
          {{ text() }}
          @if (!disabled()) {
            <ion-icon src="assets/icon/mdi/arrow_drop_down.svg" aria-hidden="true" />
          }
        </button>
      } @else {
        <span [style.background]="background()" [style.color]="colour()">{{ text() }}</span>
      }
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      vertical-align: middle;
    }
    span,
    button {
      display: inline-flex;
      align-items: center;
      border-radius: 24px;
      color: var(--ion-text-color);
      font-weight: 650;
      letter-spacing: 0.02em;
      white-space: nowrap;
    }
    span {
      padding: 3px 9px;
      font-size: 0.75rem;
    }
    button {
      min-height: 44px;
      padding: 0 20px;
      font-size: 0.875rem;
    }
    button:disabled {
      opacity: 0.6;
    }
    ion-icon {
      margin-inline: 4px -8px;
      font-size: 1.5rem;
    }
  `,
})
export class StatusPillComponent {
  readonly label = input<string | null | undefined>('inactive');
  /** Overrides the kind that the label stands for. */
  readonly type = input<string | null>();
  readonly variant = input<'pill' | 'button'>('pill');
  readonly disabled = input(false);
  readonly clicked = output<void>();

  private readonly themeMode = inject(AppStore).selectSignal(state => state.themeMode);

  /** Empty until the record has loaded. */
  protected readonly text = computed(() => this.label()?.toUpperCase());
  protected readonly background = computed(
    () => statusPillBackgroundColours[findStatusPillType(this.label() ?? '', this.type())],
  );
  protected readonly colour = computed(() =>
    this.themeMode() === 'dark' && labelsOnLight.includes(this.label()?.toLowerCase() ?? '')
      ? 'var(--color-Grayscale-N900-Ink)'
      : null,
  );

  protected onButtonClick(): void {
    this.clicked.emit();
  }
}

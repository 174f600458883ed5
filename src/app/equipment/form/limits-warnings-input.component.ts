/*
 * Shows the limits of a piece of equipment as read-only label and value pairs, or a hint with a
 * help link when there are none. The parent passes the limits in, a computed list turns them into
 * display rows, and the template draws whatever that list holds. Nothing here changes a limit.
 */
import { Component, computed, inject, input } from '@angular/core';
import { BrowserService } from '../../services/browser-service';
import { APP_ENVIRONMENT } from '../../store/app-environment';
import type { EntityLimit } from '../equipment';

/**
 * The order here is the order on screen, from the highest bound down to the lowest. Each field
 * must be a key of EntityLimit, as rows looks the value up by it.
 */
const limitTypes = [
  { label: 'Maximum allowed input', field: 'upperLimit' },
  { label: 'Upper auto-reject limit', field: 'upperAutoRejectThreshold' },
  { label: 'Upper acceptable limit', field: 'upperWarning' },
  { label: 'Lower acceptable limit', field: 'lowerWarning' },
  { label: 'Lower auto-reject limit', field: 'lowerAutoRejectThreshold' },
  { label: 'Minimum allowed input', field: 'lowerLimit' },
] as const;

/** The limits of an item's readings, which only the Admin Console changes. */
@Component({
  selector: 'limits-warnings-input',
  template: `
    @if (rows(); as rows) {
      <dl>
        @for (row of rows; track row.label) {
          <div>
            <dt>{{ row.label }}</dt>
            <dd>{{ row.text }}</dd>
          </div>
        }
      </dl>
    } @else {
      <p>You can set the limits for your equipment’s operational range using the Admin Console.</p>
      <button type="button" (click)="openLearnMore()">Learn more →</button>
    }
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(9rem, 100%), 1fr));
      gap: 16px;
      margin: 0;
    }
    dt {
      color: var(--app-muted);
      font-size: 0.875rem;
    }
    dd {
      margin: 2px 0 0;
      font-size: 1.0625rem;
      font-weight: 600;
    }
    p {
      margin: 0;
      color: var(--app-muted);
      line-height: 1.45;
    }
    button {
      min-height: 44px;
      padding: 0;
      background: none;
      color: var(--ion-color-primary);
      font: inherit;
      font-weight: 600;
    }
  `,
})
export class LimitsWarningsInputComponent {
  private readonly browserService = inject(BrowserService);
  private readonly supportUrl = inject(APP_ENVIRONMENT).helpUrl;

  readonly limits = input<EntityLimit | null>();

  /**
   * Null, rather than an empty list, is what makes the template show the hint and the button. The
   * type check drops unset limits but keeps a limit of 0, which a truthiness check would lose.
   * With upperLimit 80, lowerLimit 0 and the unit "bar", the rows read "80 bar" and "0 bar"; with
   * no unit they read "80" and "0".
   */
  protected readonly rows = computed(() => {
    const limits = this.limits();
    if (!limits) return null;
    return limitTypes
      .map(({ label, field }) => ({ label, value: limits[field] }))
      .filter(({ value }) => typeof value === 'number')
      .map(({ label, value }) => ({
        label,
        text: [value, limits.unitSymbol].filter(part => part !== undefined && part !== null && part !== '').join(' '),
      }));
  });

  protected openLearnMore(): void {
    this.browserService.openUrl(`${this.supportUrl}/search?collectionId=&query=equipment+settings`);
  }
}

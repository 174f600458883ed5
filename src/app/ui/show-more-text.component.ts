import { afterRenderEffect, Component, type ElementRef, input, linkedSignal, viewChild } from '@angular/core';

/** Three lines of a text; a tap shows the rest. */
@Component({
  selector: 'app-show-more-text',
  template: `
    @if (textToDisplay()) {
      <div #text [class.collapsed]="!isTextExpanded()">{{ textToDisplay() }}</div>
      @if (isTextExpanded() || isTextOverflowing()) {
        <!-- one button for both, since it has the focus -->
        <button type="button" [class.over-text]="!isTextExpanded()">
          {{ isTextExpanded() ? 'Show less' : 'Show more' }}
        </button>
      }
    }
  `,
  host: {
    '(click)': 'toggle()',
    '[style.--scrim-color]': 'scrimColor()',
    '[style.--base-color]': 'baseColor()',
  },
  styles: `
    :host {
      display: block;
      position: relative;
    }
    div {
      display: inline;
      line-height: 1.5;
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
    .collapsed {
      display: -webkit-box;
      overflow: hidden;
      max-height: calc(78px * var(--zoom-scale, 1));
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 3;
    }
    button {
      padding: 0;
      background: none;
      color: var(--ion-color-primary);
      font: inherit;
      font-weight: 600;
      line-height: 1.5;
    }
    .over-text {
      position: absolute;
      inset-block-end: 0;
      inset-inline-end: 0;
      padding-inline-start: 24px;
      background: linear-gradient(to right, var(--scrim-color), var(--base-color) 25%);
    }
    :host-context([dir='rtl']) .over-text {
      background: linear-gradient(to left, var(--scrim-color), var(--base-color) 25%);
    }
  `,
})
export class ShowMoreTextComponent {
  readonly textToDisplay = input<string | null>();
  /** Where the text begins to fade out before the link. */
  readonly scrimColor = input('var(--bg-scrim-hard)');
  /** What lies under the text. */
  readonly baseColor = input('var(--bg-base-hard)');

  protected readonly isTextExpanded = linkedSignal({ source: this.textToDisplay, computation: () => false });
  protected readonly isTextOverflowing = linkedSignal({ source: this.textToDisplay, computation: () => false });
  private readonly text = viewChild<ElementRef<HTMLElement>>('text');

  constructor() {
    afterRenderEffect(onCleanup => {
      this.textToDisplay();
      const element = this.text()?.nativeElement;
      // whole, it fits, but keeps the button that has the focus
      if (!element || this.isTextExpanded()) return;
      // reports at once, and again when the screen is turned
      const observer = new ResizeObserver(() =>
        this.isTextOverflowing.set(element.scrollHeight > element.clientHeight + 1),
      );
      observer.observe(element);
      onCleanup(() => observer.disconnect());
    });
  }

  protected toggle(): void {
    if (this.isTextOverflowing() || this.isTextExpanded()) this.isTextExpanded.update(isExpanded => !isExpanded);
  }
}

import { Injectable } from '@angular/core';

const OVERLAYS = ['ion-action-sheet', 'ion-alert', 'ion-loading', 'ion-modal', 'ion-popover'];
const OPEN_OVERLAYS = OVERLAYS.map(overlay => `${overlay}:not(.overlay-hidden)`).join();
const LAYERS = ['ion-menu', ...OVERLAYS].join();
const CLOSED = [
  'ionActionSheetDidDismiss',
  'ionAlertDidDismiss',
  'ionLoadingDidDismiss',
  'ionModalDidDismiss',
  'ionPopoverDidDismiss',
  // a menu
  'ionDidClose',
];

/**
 * What Ionic leaves out for people with a keyboard or a screen reader.
 * It reckons with one overlay at a time: of two that close together, neither gives the page back.
 */
@Injectable({ providedIn: 'root' })
export class Accessibility {
  /** What had the focus last in the page, which stands for itself as the body, and in each overlay. */
  private readonly lastFocus = new WeakMap<Element, HTMLElement>();

  constructor() {
    document.addEventListener('focusin', event => {
      this.lastFocus.set(layerOf(event), event.composedPath()[0] as HTMLElement);
    });
    // what the user left long ago, such as a field with its keyboard, is not where an overlay was opened
    document.addEventListener('pointerdown', event => {
      if (document.activeElement === document.body) this.lastFocus.delete(layerOf(event));
    });
    // the buttons between a search and what it finds are for thumbs: one hides as soon as the focus comes to it
    document.addEventListener('keydown', ({ key, target }) => {
      if (key !== 'Tab') return;
      const buttons = (target as Element).closest('ion-searchbar')?.querySelectorAll('button') ?? [];
      for (const button of buttons) button.tabIndex = -1;
    });
    for (const opened of ['ionModalDidPresent', 'ionPopoverDidPresent']) {
      document.addEventListener(opened, ({ target }) => nameAfterTitle(target as HTMLElement));
    }
    for (const closed of CLOSED) {
      // after Ionic's own attempt
      document.addEventListener(closed, () => setTimeout(() => this.returnToWhatIsLeft()));
    }
  }

  private returnToWhatIsLeft(): void {
    const overlay = [...document.querySelectorAll(OPEN_OVERLAYS)].at(-1);
    const isCovered = overlay ?? document.querySelector('ion-menu.show-menu');
    const pages = document.querySelector('ion-router-outlet');
    if (pages) pages.ariaHidden = isCovered ? 'true' : null;
    document.body.classList.toggle('backdrop-no-scroll', !!overlay);
    if (document.activeElement === document.body) this.lastFocus.get(overlay ?? document.body)?.focus();
  }
}

/** For a dialog that its opener gave no name. */
function nameAfterTitle(overlay: HTMLElement): void {
  const dialog = overlay.shadowRoot!.querySelector('[role=dialog]') ?? overlay;
  dialog.role = 'dialog';
  const texts = Array.from(overlay.querySelectorAll('ion-title, h1, h2, h3, p'), ({ textContent }) =>
    textContent.trim(),
  );
  dialog.ariaLabel ??= texts.find(Boolean) ?? null;
}

const layerOf = ({ target }: Event) => (target as Element).closest(LAYERS) ?? document.body;

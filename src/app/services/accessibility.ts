import { inject, Injectable } from '@angular/core';
import { Overlays, OVERLAYS, topOverlay } from './overlays';

const LAYERS = `ion-menu, ${OVERLAYS}`;
const OPENED = ['ionActionSheetDidPresent', 'ionModalDidPresent', 'ionPopoverDidPresent'];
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
  /** What had the focus last in the page, which stands for itself as the body, and in each layer over it. */
  private readonly lastFocus = new WeakMap<Element, HTMLElement>();

  constructor() {
    // Escape does what the back button does
    inject(Overlays);
    document.addEventListener('focusin', event => {
      const layer = layerOf(event);
      if (layer === topLayer()) this.lastFocus.set(layer, event.composedPath()[0] as HTMLElement);
    });
    // a field that the user has tapped away from stays left: on a phone its keyboard would come back, too
    document.addEventListener(
      'click',
      event => {
        if (document.activeElement === document.body) this.lastFocus.delete(layerOf(event));
      },
      true,
    );
    // Enter then takes over a word that is composed, as in Chinese or Japanese, and sends nothing
    document.addEventListener('keydown', event => event.isComposing && event.stopPropagation(), true);
    document.addEventListener('keydown', event => {
      if (event.key === 'Tab') skipSearchButtons(event);
      if (event.key === 'Escape' && !event.repeat) leaveOverlay();
    });
    document.addEventListener('keyup', event => {
      if (event.key === 'Tab') stayInTopLayer(event);
    });
    for (const opened of OPENED) document.addEventListener(opened, nameAfterTitle);
    document.addEventListener('ionAlertDidPresent', keepFocus);
    for (const closed of CLOSED) {
      // after Ionic's own attempt
      document.addEventListener(closed, () => setTimeout(() => this.returnToWhatIsLeft()));
    }
  }

  private returnToWhatIsLeft(): void {
    const layer = topLayer();
    const isCovered = layer !== document.body;
    const pages = document.querySelector('ion-router-outlet');
    if (pages) pages.ariaHidden = isCovered ? 'true' : null;
    document.body.classList.toggle('backdrop-no-scroll', isCovered);
    if (document.activeElement === document.body) this.lastFocus.get(layer)?.focus();
  }
}

const topLayer = () => topOverlay() ?? document.querySelector<HTMLElement>('ion-menu.show-menu') ?? document.body;
const layerOf = ({ target }: Event) => (target as Element).closest(LAYERS) ?? document.body;
const dialogOf = (layer: HTMLElement) => layer.shadowRoot?.querySelector<HTMLElement>('[role=dialog]') ?? layer;

/** Ionic lets the focus go from a layer that begins with a list. */
function stayInTopLayer({ target }: Event): void {
  const layer = topLayer();
  if (!layer.contains(target as Element) && !(target as Element).closest('ion-toast')) dialogOf(layer).focus();
}

/** Those between a search and what it finds are for thumbs: one hides as soon as the focus comes to it. */
function skipSearchButtons({ target }: Event): void {
  const buttons = (target as Element).closest('ion-searchbar')?.querySelectorAll('button') ?? [];
  for (const button of buttons) button.tabIndex = -1;
}

/** What a tap beside it closes, Ionic closes: the rest is left by Cancel, or by what a phone's back button does. */
function leaveOverlay(): void {
  const overlay = topOverlay();
  if (!overlay || overlay.backdropDismiss) return;
  if (overlay.matches('ion-modal, ion-popover')) document.dispatchEvent(new Event('backbutton'));
  else overlay.querySelector<HTMLElement>('.alert-button-role-cancel, .alert-button:only-child')?.click();
}

/** Ionic moves the focus to the question as a whole once that has come to rest, also from a button in it. */
function keepFocus({ target }: Event): void {
  const question = target as HTMLElement;
  const focused = document.activeElement as HTMLElement;
  if (!question.contains(focused)) return;
  const comeBack = () => focused.focus();
  question.addEventListener('focusin', comeBack, { once: true });
  setTimeout(() => question.removeEventListener('focusin', comeBack));
}

/** For a dialog that its opener gave no name. */
function nameAfterTitle({ target }: Event): void {
  const overlay = target as HTMLElement;
  const texts = Array.from(overlay.querySelectorAll('ion-title, h1, h2, h3, p'), ({ textContent }) =>
    textContent.trim(),
  );
  const dialog = dialogOf(overlay);
  dialog.role = 'dialog';
  dialog.ariaLabel ??= texts.find(Boolean) ?? 'Options';
}

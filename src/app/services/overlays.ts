import { inject, Injectable } from '@angular/core';
import { Platform } from '@ionic/angular/platform';

export interface Overlay extends HTMLElement {
  backdropDismiss: boolean;
  /** From the moment that it comes until it begins to leave. */
  presented: boolean;
  dismiss(data?: unknown, role?: string): Promise<boolean>;
}

export const OVERLAYS = 'ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-popover';

const presentedOverlays = () => [...document.querySelectorAll<Overlay>(OVERLAYS)].filter(({ presented }) => presented);
export const topOverlay = () => presentedOverlays().at(-1);

/** A spinner over nothing but a page keeps nobody there; over an editor, it saves. */
const unlessSpinner = (overlays: Overlay[]) =>
  overlays.every(overlay => overlay.matches('ion-loading')) ? [] : overlays;

const isNotice = (overlay: Overlay) =>
  overlay.matches('ion-alert') && (overlay as HTMLIonAlertElement).buttons.length < 2;

/** Like a tap beside it, also where that closes nothing: an editor asks about what was changed. Questions stay. */
const leave = async (overlay: Overlay) =>
  (overlay.backdropDismiss || overlay.matches('ion-modal, ion-popover')) && overlay.dismiss(undefined, 'backdrop');

/** What lies over the pages closes before anything happens to them. */
@Injectable({ providedIn: 'root' })
export class Overlays {
  constructor() {
    // Ionic closes what a tap beside it closes, and would leave the page under all others
    inject(Platform).backButton.subscribeWithPriority(50, next => {
      const top = unlessSpinner(presentedOverlays()).at(-1);
      if (top) void leave(top);
      else next();
    });
  }

  /** For a page that is to open. False when something stays, and the user with it. */
  async closeAll(): Promise<boolean> {
    await document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu')?.close();
    // a notice can be read over any page
    const overlays = presentedOverlays().filter(overlay => !isNotice(overlay));
    for (const overlay of unlessSpinner(overlays).reverse()) {
      if (!(await leave(overlay))) return false;
    }
    return true;
  }
}

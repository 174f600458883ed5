import { inject, Injectable } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { PopUpService } from './pop-up-service';

export interface Overlay extends HTMLElement {
  backdropDismiss: boolean;
  /** Of a modal. */
  canDismiss?: HTMLIonModalElement['canDismiss'];
  /** From the moment that it comes until it begins to leave. */
  presented: boolean;
  dismiss(data?: unknown, role?: string): Promise<boolean>;
}

export const OVERLAYS = 'ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-popover';

const presentedOverlays = () => [...document.querySelectorAll<Overlay>(OVERLAYS)].filter(({ presented }) => presented);
export const topOverlay = () => presentedOverlays().at(-1);
/** One that has a say in its closing: somebody may be entering something. */
export const isEditorOpen = () => presentedOverlays().some(({ canDismiss }) => typeof canDismiss === 'function');

/** A spinner over nothing but a page keeps nobody there; over an editor, it saves. */
const unlessSpinner = (overlays: Overlay[]) =>
  overlays.every(overlay => overlay.matches('ion-loading')) ? [] : overlays;

const isNotice = (overlay: Overlay) =>
  overlay.matches('ion-alert') && (overlay as HTMLIonAlertElement).buttons.length < 2;

/** The role by which a page that opens by itself closes what lies in its way. */
export const MAKE_WAY = 'make way';

/** Like a tap beside it, also where that closes nothing: an editor asks about what was changed. Questions stay. */
const leave = async (overlay: Overlay, role = 'backdrop') =>
  (overlay.backdropDismiss || overlay.matches('ion-modal, ion-popover')) && overlay.dismiss(undefined, role);

const findMenu = () => document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu');

/** Ionic closes none that is still opening. */
async function closeMenu(menu: HTMLIonMenuElement): Promise<void> {
  if (!(await menu.isOpen())) {
    await new Promise(resolve => {
      for (const settled of ['ionDidOpen', 'ionDidClose']) menu.addEventListener(settled, resolve, { once: true });
    });
  }
  await menu.close();
}

/** What lies over the pages closes before anything happens to them. */
@Injectable({ providedIn: 'root' })
export class Overlays {
  private readonly popUpService = inject(PopUpService);

  constructor() {
    // Ionic closes what a tap beside it closes, and would leave the page under all others
    inject(Platform).backButton.subscribeWithPriority(50, next => {
      const top = unlessSpinner(presentedOverlays()).at(-1);
      const menu = findMenu();
      if (top) void leave(top);
      else if (menu) void closeMenu(menu);
      else next();
    });
  }

  /** For a page that is to open. False when something stays, and the user with it. */
  async closeAll(): Promise<boolean> {
    await this.popUpService.photosHaveCome;
    const menu = findMenu();
    if (menu) await closeMenu(menu);
    // a notice can be read over any page
    const overlays = presentedOverlays().filter(overlay => !isNotice(overlay));
    for (const overlay of unlessSpinner(overlays).reverse()) {
      // a reminder of a day that is over closes by itself
      if (!(await leave(overlay, MAKE_WAY)) && overlay.presented) return false;
    }
    return true;
  }
}

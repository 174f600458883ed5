import { inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';
import type { ModalOptions } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';
import { AppReload } from './app-reload';

/** The role of a page that never opened. */
export const NOT_OPENED = 'not opened';

/** Opens pages over the one that the user is on. */
@Injectable({ providedIn: 'root' })
export class Modals {
  private readonly injector = inject(Injector);
  private readonly modalController = inject(ModalController);
  private readonly router = inject(Router);
  /** Where the user was who waits for a page. */
  private openingAt?: number | null;

  constructor() {
    // a page takes taps and keys from its first picture on, not only once it has come to rest
    document.addEventListener('ionModalWillPresent', ({ target }) => {
      this.openingAt = undefined;
      const page = target as HTMLElement;
      if (!page.contains(document.activeElement)) page.focus();
    });
  }

  /**
   * Answers what the page was closed with, once it has gone. The label is what a screen reader calls it.
   * Its code may take a moment to arrive: what is tapped meanwhile opens nothing, and neither does what was tapped on a
   * page that the user has left by then.
   */
  async open<Data>(
    label: string,
    load: () => Promise<ModalOptions['component']>,
    componentProps: object,
    options: Partial<ModalOptions> = {},
  ): Promise<{ data?: Data; role?: string }> {
    const visit = this.visit();
    if (this.openingAt === visit) return { role: NOT_OPENED };
    this.openingAt = visit;
    const modal = await this.present(visit, load, {
      ...options,
      componentProps,
      htmlAttributes: { 'aria-label': label },
    });
    return modal?.onDidDismiss<Data>() ?? { role: NOT_OPENED };
  }

  private async present(
    visit: number | null,
    load: () => Promise<ModalOptions['component']>,
    options: Partial<ModalOptions>,
  ) {
    try {
      const component = await load();
      if (this.visit() !== visit) return null;
      const modal = await this.modalController.create({ ...options, component });
      await modal.present();
      return modal;
    } catch (error) {
      void this.injector.get(AppReload).offer();
      throw error;
    } finally {
      if (this.openingAt === visit) this.openingAt = undefined;
    }
  }

  /** A page that is about to open counts already. */
  private visit(): number | null {
    return (this.router.currentNavigation() ?? this.router.lastSuccessfulNavigation())?.id ?? null;
  }
}

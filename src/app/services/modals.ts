import { inject, Injectable } from '@angular/core';
import type { ModalOptions } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';
import { AppActions } from '../store/app-actions';

/** Opens pages over the one that the user is on. */
@Injectable({ providedIn: 'root' })
export class Modals {
  private readonly appActions = inject(AppActions);
  private readonly modalController = inject(ModalController);
  private isOpening = false;

  constructor() {
    // a page takes taps and keys from its first picture on, not only once it has come to rest
    document.addEventListener('ionModalWillPresent', ({ target }) => {
      this.isOpening = false;
      (target as HTMLElement).focus();
    });
  }

  /**
   * Answers what the page was closed with, once it has gone. The label is what a screen reader calls it.
   * Its code may take a moment to arrive: what is tapped meanwhile opens nothing, as if that had been closed at once.
   * Neither does a page that is no longer wanted by then, which loads as null.
   */
  async open<Data>(
    label: string,
    load: () => Promise<ModalOptions['component'] | null>,
    componentProps: object,
    options: Partial<ModalOptions> = {},
  ): Promise<{ data?: Data; role?: string }> {
    if (this.isOpening) return {};
    this.isOpening = true;
    const modal = await this.present(load, { ...options, componentProps, htmlAttributes: { 'aria-label': label } });
    return modal?.onDidDismiss<Data>() ?? {};
  }

  private async present(load: () => Promise<ModalOptions['component'] | null>, options: Partial<ModalOptions>) {
    try {
      const component = await load();
      if (!component) return null;
      const modal = await this.modalController.create({ ...options, component });
      await modal.present();
      return modal;
    } catch (error) {
      this.appActions.showAlertMessage('This page could not be opened. Please check your connection and try again.');
      throw error;
    } finally {
      this.isOpening = false;
    }
  }
}

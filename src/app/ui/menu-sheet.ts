import { inject, Injectable, type TemplateRef } from '@angular/core';
import type { ModalOptions } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverMenuComponent, type PopoverMenuItem } from './popover-menu.component';

/** A sheet from below that is as high as what it holds, and closes when it is swiped down. */
export const FITTED_SHEET = {
  cssClass: 'sheet-modal-height-to-fix-content',
  breakpoints: [0, 1],
  initialBreakpoint: 1,
  // there is only one height
  handleBehavior: 'none',
} satisfies Partial<ModalOptions>;

/** Lets the user choose from a short list. */
@Injectable({ providedIn: 'root' })
export class MenuSheet {
  private readonly modalController = inject(ModalController);
  private isOpening = false;

  /**
   * The tapped row; undefined when the sheet was closed without a choice. The template stands below the rows.
   * While a sheet is on its way, another tap opens no second one.
   */
  async choose<Item extends PopoverMenuItem>(
    title: string,
    items: Item[],
    options: Partial<ModalOptions> = {},
    customTemplate?: TemplateRef<unknown>,
  ): Promise<Item | undefined> {
    if (this.isOpening) return undefined;
    this.isOpening = true;
    let closing: Promise<{ data?: Item }>;
    try {
      const menu = await this.create(title, items, options, customTemplate);
      // a row may be tapped while the sheet still slides in
      closing = menu.onWillDismiss<Item>();
      await menu.present();
    } finally {
      this.isOpening = false;
    }
    return (await closing).data;
  }

  private async create<Item extends PopoverMenuItem>(
    title: string,
    items: Item[],
    options: Partial<ModalOptions>,
    customTemplate?: TemplateRef<unknown>,
  ): Promise<HTMLIonModalElement> {
    const menu = await this.modalController.create({
      ...FITTED_SHEET,
      ...options,
      htmlAttributes: { 'aria-label': title },
      component: PopoverMenuComponent,
      componentProps: {
        title,
        items,
        closeButton: true,
        customTemplate,
        onItemSelectCallback: (item: Item) => void menu.dismiss(item),
        onCloseCallback: () => void menu.dismiss(),
        ...options.componentProps,
      },
    });
    return menu;
  }
}

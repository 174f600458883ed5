import { NgComponentOutlet, NgTemplateOutlet } from '@angular/common';
import { Component, input, type TemplateRef, type Type } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';

type Styles = Record<string, string>;

/** One row of a menu. Callers may add fields of their own, which come back with the tapped row. */
export interface PopoverMenuItem {
  label?: string;
  /** What the choice means to the caller. */
  value?: unknown;
  /** A thin rule in `color` in place of a row. */
  separator?: boolean;
  selected?: boolean;
  disabled?: boolean;
  /** Shown where there is neither a picture nor a text in its place. */
  icon?: string;
  /** A round picture. */
  imagePath?: string;
  /** In place of the picture, such as initials. */
  imageFallbackText?: string;
  imageFallbackStyles?: Styles;
  subtextLabel?: string;
  subtextColor?: string;
  subtextItemLabelFont?: string;
  subtextAlignment?: string;
  itemSubtextLabelStyle?: Styles;
  /** Of the label and the icons. */
  color?: string;
  itemLabelFont?: string;
  alignment?: string;
  itemLabelStyle?: Styles;
  itemStyle?: Styles;
  minHeightPx?: number;
  showArrow?: boolean;
  /** Stands at the end of the row in place of `endIcon`. */
  endComponent?: Type<unknown>;
  endIcon?: string;
}

export interface PopoverMenuButton {
  text: string;
  color?: string;
  fill?: 'clear' | 'outline' | 'solid';
  handler: () => void;
}

/** An icon in the title bar, without an action. */
export interface PopoverMenuTitleIcon {
  path: string;
  size?: 'icon-size-medium' | 'icon-size-large';
  /** Between the start and the end it stands beside the title. */
  slot?: 'start' | 'end' | '';
  style?: Styles;
}

/** A short list to choose from, in a sheet or a popover that its opener closes. */
@Component({
  selector: 'popover-menu',
  imports: [IonButton, IonIcon, NgComponentOutlet, NgTemplateOutlet],
  templateUrl: './popover-menu.component.html',
  styleUrl: './popover-menu.component.scss',
})
export class PopoverMenuComponent {
  readonly title = input<string | null>();
  readonly titleButtons = input<PopoverMenuTitleIcon[]>([]);
  readonly titleContainerStyle = input<Styles | null>();
  readonly subHeader = input<string | null>();
  readonly items = input<PopoverMenuItem[]>([]);
  readonly buttons = input<PopoverMenuButton[]>([]);
  readonly closeButton = input(false);
  readonly onItemSelectCallback = input<(item: PopoverMenuItem) => void>();
  readonly onCloseCallback = input<() => void>();
  /** Stands below the rows. */
  readonly customTemplate = input<TemplateRef<unknown> | null>();
  readonly customTemplateContext = input<Record<string, unknown> | null>(null);

  protected selectItem(item: PopoverMenuItem): void {
    this.onItemSelectCallback()?.(item);
  }

  protected close(): void {
    this.onCloseCallback()?.();
  }

  protected onImageError(item: PopoverMenuItem): void {
    item.imagePath = undefined;
  }

  protected itemTrackingFn(index: number, item: PopoverMenuItem): unknown {
    return item.value ?? index;
  }
}

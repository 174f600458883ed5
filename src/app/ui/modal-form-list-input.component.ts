import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, input, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { FormField } from './form-field';
import type { SelectOption } from './form-field-config';
import { ModalHeadComponent } from './modal-head.component';
import { readZoomScale } from './zoom-scale';

/** Picks one entry of a list that may be long, in a modal with a search. */
@Component({
  selector: 'modal-form-list-input',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    IonButton,
    IonIcon,
    IonModal,
    IonSearchbar,
    IonToolbar,
    ModalHeadComponent,
  ],
  templateUrl: './modal-form-list-input.component.html',
  styleUrls: ['./form-field.scss', './modal-form-list-input.component.scss'],
})
export class ModalFormListInputComponent extends FormField<SelectOption['value']> {
  readonly options = input<SelectOption[]>([]);
  readonly modalTitle = input('');
  /** A button in place of the field, and a card once something is chosen. */
  readonly simplified = input(false);
  readonly simplifiedButtonIcon = input('assets/icon/mdi/keyboard_arrow_down.svg');

  protected readonly isModalOpen = signal(false);
  protected readonly searchTerm = signal('');
  protected readonly selectedItem = computed(() => {
    const value = this.value();
    return value ? this.options().find(option => option.value === value) : undefined;
  });
  protected readonly filteredItemList = computed(() => {
    const term = this.searchTerm().trim().toLowerCase();
    return term ? this.options().filter((_, index) => this.searchTexts()[index].includes(term)) : this.options();
  });
  private readonly searchTexts = computed(() => this.options().map(({ label }) => label.toLowerCase()));

  /** The rows grow with the system's text. */
  protected readonly zoomScale = signal(1);

  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  protected openModal(): void {
    this.searchTerm.set('');
    this.zoomScale.set(readZoomScale());
    this.isModalOpen.set(true);
  }

  protected search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected update({ value }: SelectOption): void {
    this.enter(value);
    this.isModalOpen.set(false);
  }

  protected removeSelectedItem(): void {
    this.enter(null);
  }

  protected readonly scrollTrackFunction = (index: number, option?: SelectOption) => option?.value ?? index;
}

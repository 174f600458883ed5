import { afterNextRender, Component, type ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AddEquipmentSensorInfoComponent, INFO_PAGES } from './add-equipment-sensor-info.component';

/** What to do before a sensor can be added, page by page. Closes with true to go on to its code. */
@Component({
  selector: 'add-equipment-sensor-onboarding',
  imports: [
    AddEquipmentSensorInfoComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonToolbar,
  ],
  templateUrl: './add-equipment-sensor-onboarding.component.html',
  styleUrl: './add-equipment-sensor-onboarding.component.scss',
})
export class AddEquipmentSensorOnboardingComponent {
  private readonly ownModal = inject(IonModalToken);

  /** Shown first. */
  readonly pageNumber = input(0);

  protected readonly pages = Array.from({ length: INFO_PAGES }, (_, page) => page);
  protected readonly currentPage = signal(0);
  private readonly slides = viewChild.required<ElementRef<HTMLElement>>('slides');

  constructor() {
    afterNextRender(() => this.goToPage(this.pageNumber()));
  }

  protected goToPage(page: number): void {
    if (page >= INFO_PAGES) return this.close(true);
    const slides = this.slides().nativeElement;
    slides.scrollTo({ left: page * slides.clientWidth });
  }

  protected followSlides(): void {
    const { scrollLeft, clientWidth } = this.slides().nativeElement;
    this.currentPage.set(Math.round(scrollLeft / clientWidth));
  }

  protected close(goesOn: boolean): void {
    void this.ownModal.dismiss(goesOn);
  }
}

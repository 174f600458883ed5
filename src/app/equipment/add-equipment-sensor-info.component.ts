import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

const pages = [
  {
    icons: ['router'],
    title: 'Setup Hub/Gateway',
    text: 'Make sure your LoRa Hub is turned on and connected to the internet.',
  },
  {
    icons: ['battery_android_4'],
    title: 'Turn on sensor',
    text: 'Make sure your sensor has batteries, is turned on and in range of your LoRa Hub.',
  },
  {
    icons: ['qr_code_scanner', 'barcode_scanner'],
    title: 'Scan Code',
    text: 'Scan the QR-code or Barcode on your sensor. You can also enter this manually.',
  },
];
export const INFO_PAGES = pages.length;

/** One step of what to do before a sensor can be added. */
@Component({
  selector: 'add-equipment-sensor-info',
  imports: [IonIcon],
  template: `
    <div class="band">
      <div class="circle">
        @for (icon of page().icons; track icon) {
          <ion-icon [src]="'assets/icon/mdi/' + icon + '.svg'" aria-hidden="true" />
        }
      </div>
    </div>
    <h2>{{ page().title }}</h2>
    <p>{{ page().text }}</p>
  `,
  styleUrl: './sensor-picture.scss',
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      text-align: center;
    }
    .band {
      flex: 0 1 320px;
      width: 100%;
      clip-path: polygon(0 0, 100% 0, 100% 82%, 0 100%);
    }
    h2 {
      margin: 16px 24px 12px;
      font-size: 1.5rem;
      font-weight: 650;
    }
    p {
      max-width: 400px;
      margin: 0 24px 16px;
      font-size: 1.125rem;
      line-height: 1.45;
    }
  `,
})
export class AddEquipmentSensorInfoComponent {
  readonly pageNumber = input.required<number>();

  protected readonly page = computed(() => pages[this.pageNumber()]);
}

import { inject, Injectable } from '@angular/core';
import { Device } from '@capacitor/device';
import { ScreenOrientation } from '@capacitor/screen-orientation';
import { AlertController } from '@ionic/angular/alert-controller';

/** What support asks a user about their device. */
@Injectable({ providedIn: 'root' })
export class DeviceDetail {
  private readonly alertController = inject(AlertController);

  async show(): Promise<void> {
    const [{ manufacturer, model, memUsed }, { type }] = await Promise.all([
      Device.getInfo(),
      ScreenOrientation.orientation(),
    ]);
    const { clientWidth, clientHeight } = document.body;
    const alert = await this.alertController.create({
      header: 'Device Detail',
      message: [
        `Manufacturer: ${manufacturer}`,
        `Model: ${model}`,
        `Width: ${clientWidth}`,
        `Height: ${clientHeight}`,
        `App Memory: ${((memUsed ?? 0) / 1_048_576).toFixed(2)} MB`,
        `Orientation: ${type}`,
      ].join('\n'),
      buttons: ['ok'],
    });
    await alert.present();
  }
}

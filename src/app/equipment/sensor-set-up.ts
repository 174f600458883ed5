/*
 * Walks the user through adding a sensor to a piece of equipment, one modal after another. An
 * introduction comes first, then a scan, then a form filled with what was scanned, and a waiting
 * screen once the sensor is added. The result of each step decides whether the walk goes on, scans
 * again or ends. A helper beside it picks the text for a failed request, preferring the message in
 * the response body.
 */
import type { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Modals } from '../services/modals';
import { explainFailure } from '../services/saving';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import { EquipmentCodes } from './equipment-codes';

/** Leads from a sensor in the hand to one that reports from an item. */
@Injectable({ providedIn: 'root' })
export class SensorSetUp {
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentCodes = inject(EquipmentCodes);
  private readonly modals = inject(Modals);

  async addSensor(equipment: Equipment): Promise<void> {
    // The components are imported inside functions, so their code is fetched when a step needs it
    // and not with this service.
    const loadOnboarding = async () =>
      (await import('./add-equipment-sensor-onboarding.component')).AddEquipmentSensorOnboardingComponent;
    const loadForm = async () => (await import('./add-equipment-sensor.component')).AddEquipmentSensorComponent;

    let { data: isScanning } = await this.modals.open<boolean | null>('Add sensor', loadOnboarding, {});
    // Each turn is one scan and one form. Closing the introduction without a true result skips the
    // loop.
    while (isScanning) {
      const text = await this.equipmentCodes.scan();
      // closed from outside, as by a sign-out
      if (text === undefined) return;
      // nothing scanned means that the user types it
      const [sensorId, securityCode] = (text ?? '').split(':');
      // A scan of "A1:99" gives the sensorId "A1" and the securityCode "99". Without a colon the
      // code is undefined, and the form still opens.
      const props = { equipment, sensorId, securityCode };
      const { data: isAdded } = await this.modals.open<boolean | null>('Sensor Setup', loadForm, props);
      if (isAdded) return this.waitForReadings(equipment);
      // The form has three outcomes: true goes on to the waiting screen, an explicit false scans
      // again, and a plain close, which is null or undefined, ends the walk. Testing for falsy
      // here would trap the user in the scanner.
      isScanning = isAdded === false;
    }
  }

  private async waitForReadings(equipment: Equipment): Promise<void> {
    // Comes before the waiting screen, which gets no props and so is not told the item directly.
    this.equipmentActions.editEquipment(equipment);
    const load = async () =>
      (await import('./add-equipment-sensor-waiting-screen.component')).AddEquipmentSensorWaitingScreenComponent;
    await this.modals.open('Sensor Setup', load, {});
  }
}

/** The sensor's own network may have said why. */
export const explainSensorFailure = (failure: unknown, otherwise: string): string =>
  (failure as HttpErrorResponse | undefined)?.error?.error || explainFailure(failure ?? {}, otherwise);

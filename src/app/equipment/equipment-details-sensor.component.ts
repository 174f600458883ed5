import { Component, computed, inject, input, output } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, type Observable, of, scan, switchMap, timer } from 'rxjs';
import type { SensorReading } from '../reports/dashboard';
import { DashboardService } from '../reports/dashboard-service';
import { LineChartComponent } from '../reports/line-chart.component';
import { sensorChart } from '../reports/sensor-charts';
import { Configuration } from '../store/configuration';
import { FormSectionInputComponent } from '../ui/form-section-input.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import type { Equipment } from './equipment';

const DAY = 24 * 3_600_000;

/** What the sensor of an item has measured since yesterday. */
@Component({
  selector: 'equipment-details-sensor',
  imports: [FormSectionInputComponent, IonButton, IonIcon, LineChartComponent, NoRowsComponent, TranslatePipe],
  templateUrl: './equipment-details-sensor.component.html',
  styleUrl: './equipment-details-sensor.component.scss',
})
export class EquipmentDetailsSensorComponent {
  private readonly dashboardService = inject(DashboardService);

  readonly equipment = input.required<Equipment>();
  readonly openTroubleshooting = output<void>();

  private readonly sensorId = computed(() => this.equipment().sensorId ?? undefined);
  /** Null when the server did not tell. What it has told stays when it does not tell any more. */
  protected readonly readings = rxResource({
    params: this.sensorId,
    stream: ({ params: sensorId }) =>
      timer(0, Configuration.SENSOR_DATA_RELOAD_MSECS).pipe(
        switchMap(() => this.loadReadings(sensorId)),
        scan((held: SensorReading[] | null, readings) => readings ?? held, null),
      ),
  });
  protected readonly sensorData = computed(() => {
    const readings = this.readings.value();
    return readings?.length ? sensorChart(this.equipment(), readings) : null;
  });
  /** What the sensor told last, as far as it did. */
  protected readonly latest = computed(() => {
    const { latestReadingTime, latestTemperature, latestBatteryVoltage, latestSignalStrength } =
      this.sensorData()?.chartData[0] ?? {};
    const signal = latestSignalStrength === '' ? '' : `-${latestSignalStrength}dBm`;
    return [
      { icon: 'calendar_month', label: 'Last reading', text: latestReadingTime },
      { icon: 'thermostat', label: 'Temperature', text: `${latestTemperature}°C` },
      { icon: 'battery_android_4', label: 'Battery', text: latestBatteryVoltage },
      { icon: 'signal_cellular_alt', label: 'Signal', text: signal },
    ].filter(({ text }) => text);
  });

  private loadReadings(sensorId: string): Observable<SensorReading[] | null> {
    const now = Date.now();
    return this.dashboardService.getSensorLakeReadings([sensorId], now - DAY, now).pipe(catchError(() => of(null)));
  }
}

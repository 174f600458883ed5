import { Component, computed, inject, input, output } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, map, of, switchMap, timer } from 'rxjs';
import { DashboardService } from '../reports/dashboard-service';
import { LineChartComponent } from '../reports/line-chart.component';
import { sensorChart } from '../reports/sensor-charts';
import { Configuration } from '../store/configuration';
import { FormSectionInputComponent } from '../ui/form-section-input.component';
import type { Equipment } from './equipment';

const DAY = 24 * 3_600_000;

/** What the sensor of an item has measured since yesterday. */
@Component({
  selector: 'equipment-details-sensor',
  imports: [FormSectionInputComponent, IonButton, IonIcon, LineChartComponent, TranslatePipe],
  templateUrl: './equipment-details-sensor.component.html',
  styleUrl: './equipment-details-sensor.component.scss',
})
export class EquipmentDetailsSensorComponent {
  private readonly dashboardService = inject(DashboardService);

  readonly equipment = input.required<Equipment>();
  readonly openTroubleshooting = output<void>();

  /** Null while there is no news. */
  protected readonly sensorData = toSignal(
    toObservable(this.equipment).pipe(
      switchMap(item =>
        item.sensorId
          ? timer(0, Configuration.SENSOR_DATA_RELOAD_MSECS).pipe(switchMap(() => this.loadChart(item, item.sensorId!)))
          : of(null),
      ),
    ),
    { initialValue: null },
  );
  protected readonly latest = computed(() => {
    const { latestReadingTime, latestTemperature, latestBatteryVoltage, latestSignalStrength } =
      this.sensorData()?.chartData[0] ?? {};
    return [
      { icon: 'calendar_month', label: 'Last reading', text: latestReadingTime },
      { icon: 'thermostat', label: 'Temperature', text: `${latestTemperature}°C` },
      { icon: 'battery_android_4', label: 'Battery', text: latestBatteryVoltage },
      { icon: 'signal_cellular_alt', label: 'Signal', text: `${latestSignalStrength}dBm` },
    ];
  });

  private loadChart(item: Equipment, sensorId: string) {
    const now = Date.now();
    return this.dashboardService.getSensorLakeReadings([sensorId], now - DAY, now).pipe(
      map(readings => (readings?.length ? sensorChart(item, readings) : null)),
      catchError(() => of(null)),
    );
  }
}

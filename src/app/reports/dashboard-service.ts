import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import type { SensorAdmin, SensorReading } from './dashboard';

@Injectable({ providedIn: 'root' })
export class DashboardService {
  private readonly serverOrDevice = inject(ServerOrDevice);

  getSensors(organisationId: number): Observable<SensorAdmin[] | null> {
    const path = `/api/sensorAdmins?organisationId=${organisationId}`;
    return this.serverOrDevice.ask(path, listOf(records.sensor), { copyAfter: 'none' });
  }

  /** What the sensors measured between two moments, oldest first. */
  getSensorLakeReadings(sensorIds: string[], start: number, end: number): Observable<SensorReading[] | null> {
    const ids = sensorIds.map(encodeURIComponent).join(',');
    const path = `/api/sensorReadings/dataLake?sensorIds=${ids}&start=${start}&end=${end}`;
    return this.serverOrDevice.ask(path, listOf(records.sensorReading), { copyAfter: 'none' });
  }
}

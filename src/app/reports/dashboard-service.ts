import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { NetworkService } from '../services/network-service';
import type { SensorAdmin, SensorReading } from './dashboard';

@Injectable({ providedIn: 'root' })
export class DashboardService {
  private readonly networkService = inject(NetworkService);

  getSensors(organisationId: number): Observable<SensorAdmin[] | null> {
    return this.networkService.get(
      `${this.networkService.serverUrl}/api/sensorAdmins?organisationId=${organisationId}`,
    );
  }

  /** What the sensors measured between two moments, oldest first. */
  getSensorLakeReadings(sensorIds: string[], start: number, end: number): Observable<SensorReading[] | null> {
    const ids = sensorIds.map(encodeURIComponent).join(',');
    return this.networkService.get(
      `${this.networkService.serverUrl}/api/sensorReadings/dataLake?sensorIds=${ids}&start=${start}&end=${end}`,
    );
  }
}

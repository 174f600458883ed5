import { inject, Injectable } from '@angular/core';
import { type Observable, switchMap, timeout } from 'rxjs';
import type { GlobalConstant } from './global-constant';
import { NetworkService } from './network-service';
import * as records from './records';
import { ServerOrDevice } from './server-or-device';
import { inShape } from './shape';

const PATH = '/api/globalConstants';
const LIMIT_MSECS = 10_000;

@Injectable({ providedIn: 'root' })
export class GlobalConstantService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** The server's, or without news from it the copy on the device. Asked for a maintenance window, only the server's. */
  getGlobalConstants(forMaintenanceWindow = false): Observable<GlobalConstant | null> {
    if (!forMaintenanceWindow) return this.serverOrDevice.load('globalConstant', PATH, { limit: LIMIT_MSECS });
    // the app counts as offline until the window ends
    return this.networkService.get(this.networkService.serverUrl + PATH).pipe(
      timeout(LIMIT_MSECS),
      switchMap(reply => inShape(records.globalConstant, reply, PATH)),
    );
  }
}

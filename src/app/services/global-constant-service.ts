import { inject, Injectable } from '@angular/core';
import { map, type Observable, switchMap, timeout } from 'rxjs';
import { AppStore } from '../store/app-store';
import type { GlobalConstant } from './global-constant';
import { NetworkService } from './network-service';
import * as records from './records';
import { ServerOrDevice } from './server-or-device';
import { inShape } from './shape';

const PATH = '/api/globalConstants';
const LIMIT_MSECS = 10_000;
/** When the device has no copy to go on with: nobody gets in without them. */
const FIRST_REPLY_LIMIT_MSECS = 45_000;

@Injectable({ providedIn: 'root' })
export class GlobalConstantService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** The copy on the device first, then the server's. Asked for a maintenance window, only the server's. */
  getGlobalConstants(forMaintenanceWindow = false): Observable<GlobalConstant | null> {
    if (!forMaintenanceWindow) {
      const isShown = !!this.store.getState().globalConstant;
      return this.serverOrDevice
        .follow('globalConstant', PATH, { isShown, limit: isShown ? LIMIT_MSECS : FIRST_REPLY_LIMIT_MSECS })
        .pipe(map(({ value }) => value));
    }
    // the app counts as offline until the window ends
    return this.networkService.get(this.networkService.serverUrl + PATH).pipe(
      timeout(LIMIT_MSECS),
      switchMap(reply => inShape(records.globalConstant, reply, PATH)),
    );
  }
}

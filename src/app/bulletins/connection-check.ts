import { inject, Injectable } from '@angular/core';
import { PopUpService } from '../services/pop-up-service';
import { AppStore } from '../store/app-store';

/** Stands before what messages and actions need the server for. */
@Injectable({ providedIn: 'root' })
export class ConnectionCheck {
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  /** When it is not, the user is told what they cannot do, such as "send a message". */
  isOnline(purpose: string): boolean {
    const isOnline = this.store.getState().networkStatus;
    if (!isOnline) {
      void this.popUpService.showAlert({
        header: 'No Network connection',
        message: `A network connection is required to ${purpose}. Please connect to the network.`,
        buttons: ['OK'],
      });
    }
    return isOnline;
  }
}

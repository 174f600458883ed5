import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import { PopUpService } from './pop-up-service';

/** Stands before what needs the server; the user is told when it cannot be reached. */
@Injectable({ providedIn: 'root' })
export class ConnectionCheck {
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  /** The purpose is what the user wants to do, such as "send a message". */
  isOnline(purpose: string): boolean {
    return this.check(
      'No Network connection',
      `A network connection is required to ${purpose}. Please connect to the network.`,
    );
  }

  /** Before each change of a record that only the server can save. */
  mayEdit(): boolean {
    return this.check(
      'Unable to add/edit',
      'You cannot add or edit without a network connection. Please connect to continue.',
    );
  }

  /** Before anything else that only the server can do. */
  mayUseFeature(): boolean {
    return this.check(
      'No Internet Connection',
      'This feature requires internet connection. Please connect to internet and try again',
    );
  }

  private check(header: string, message: string): boolean {
    const isOnline = this.store.getState().networkStatus;
    if (!isOnline) void this.popUpService.showAlert({ header, message, backdropDismiss: false, buttons: ['OK'] });
    return isOnline;
  }
}

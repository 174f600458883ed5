import { inject, Injectable } from '@angular/core';
import { FirebaseMessaging } from '@capacitor-firebase/messaging';
import { concatMap, filter, first, firstValueFrom, timeout, timer } from 'rxjs';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { Turns } from '../services/turns';
import { AppStore } from '../store/app-store';

const GIVEN_UP_KEY = 'isPushTokenGivenUp';
const DELETION_LIMIT = 60_000;

/** Under which the server reaches this phone: one for each user, or the phone would go on hearing for the former one. */
@Injectable({ providedIn: 'root' })
export class PushToken {
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly store = inject(AppStore);
  private readonly turns = new Turns();

  get(): Promise<string> {
    return this.turns.take(async () => {
      await this.deleteGivenUp();
      return currentToken();
    });
  }

  /** Ends once that is noted: the deletion may have to wait for the network, or for the next start. */
  async giveUp(): Promise<void> {
    await this.keyValueStore.set(GIVEN_UP_KEY, true);
    void this.finishGivingUp();
  }

  finishGivingUp(): Promise<void> {
    return this.turns.take(() => this.deleteGivenUp());
  }

  private async deleteGivenUp(): Promise<void> {
    if (!(await this.keyValueStore.get(GIVEN_UP_KEY))) return;
    await firstValueFrom(this.store.select(state => state.networkStatus).pipe(filter(Boolean)));
    try {
      const former = await currentToken();
      await FirebaseMessaging.deleteToken();
      // on Android that is only the beginning: until the end, the next user would get the former one, and soon none
      const token$ = timer(0, 1000).pipe(concatMap(currentToken));
      await firstValueFrom(
        token$.pipe(
          first(token => token !== former),
          timeout(DELETION_LIMIT),
        ),
      );
      await this.keyValueStore.remove(GIVEN_UP_KEY);
    } catch (error) {
      // the next start tries again, and the next user is better off with the former one than with none
      Logger.log(LogLevel.ERROR, 'push-token', 'deleteGivenUp', error);
    }
  }
}

const currentToken = async () => (await FirebaseMessaging.getToken()).token;

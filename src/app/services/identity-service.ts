import { inject, Injectable } from '@angular/core';
import type { Auth } from 'firebase/auth';
import { defer, distinctUntilChanged, Observable, shareReplay, switchMap } from 'rxjs';
import { APP_ENVIRONMENT } from '../store/app-environment';

const MINUTE = 60_000;

/** The account signed in to the cloud identity service. */
export interface CloudUser {
  uid: string;
}

/** Sign-in with e-mail and password at the cloud identity service; its refusals carry a `code`. */
@Injectable({ providedIn: 'root' })
export class IdentityService {
  private readonly environment = inject(APP_ENVIRONMENT);
  private loading?: Promise<Auth>;
  private renewal?: Promise<string | null>;

  /** The signed-in account now, then every change; a renewed token is none. */
  readonly user$: Observable<CloudUser | null> = defer(() => this.auth()).pipe(
    switchMap(
      auth =>
        new Observable<CloudUser | null>(subscriber =>
          auth.onAuthStateChanged(user => subscriber.next(user && { uid: user.uid })),
        ),
    ),
    // whoever signs in while the service begins to listen is told twice
    distinctUntilChanged((one, other) => one?.uid === other?.uid),
    shareReplay({ bufferSize: 1, refCount: false }),
  );

  async signIn(email: string, password: string): Promise<{ user: CloudUser }> {
    const [auth, { signInWithEmailAndPassword }] = await Promise.all([this.auth(), import('firebase/auth')]);
    const { user } = await signInWithEmailAndPassword(auth, email, password);
    return { user: { uid: user.uid } };
  }

  async signOut(): Promise<void> {
    await (await this.auth()).signOut();
  }

  async sendPasswordReset(email: string): Promise<void> {
    const [auth, { sendPasswordResetEmail }] = await Promise.all([this.auth(), import('firebase/auth')]);
    await sendPasswordResetEmail(auth, email);
  }

  /** Proves to the server who is signed in; renewed over the network once it has expired, or when that is forced. */
  async idToken(isForced = false): Promise<string | null> {
    return (await (await this.auth()).currentUser?.getIdToken(isForced)) ?? null;
  }

  /** Another one for that which the server refuses, if there is any: one a minute, also when it refuses all of them. */
  async renewIdToken(refused: string): Promise<string | null> {
    this.renewal ??= this.idToken(true).finally(() => setTimeout(() => (this.renewal = undefined), MINUTE));
    const token = await this.renewal;
    return token === refused ? null : token;
  }

  /** Loaded on first use, so that the sign-in page does not wait for it; after a failure the next use tries again. */
  private auth(): Promise<Auth> {
    return (this.loading ??= this.load().catch(error => {
      this.loading = undefined;
      throw error;
    }));
  }

  private async load(): Promise<Auth> {
    const [{ initializeApp }, firebase] = await Promise.all([import('firebase/app'), import('firebase/auth')]);
    const { emulator, ...options } = this.environment.identity;
    const auth = firebase.initializeAuth(initializeApp(options), {
      persistence: [firebase.browserLocalPersistence, firebase.indexedDBLocalPersistence],
    });
    if (emulator) {
      firebase.connectAuthEmulator(auth, emulator, { disableWarnings: true });
    }
    return auth;
  }
}

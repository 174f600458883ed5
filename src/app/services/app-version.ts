import { Injectable, signal } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Configuration } from '../store/configuration';

/** The version of the installed app; a browser runs the one it was built as. */
@Injectable({ providedIn: 'root' })
export class AppVersion {
  /** Sent with every request; empty until a phone has told it. */
  readonly number = signal('');
  /** For people: on a phone with the build number. */
  readonly label = signal('');

  constructor() {
    if (Capacitor.isNativePlatform()) {
      void App.getInfo().then(({ version, build }) => this.show(version, `${version} (${build})`));
    } else {
      this.show(Configuration.BUILD_VERSION_FOR_WEB, Configuration.BUILD_VERSION_FOR_WEB);
    }
  }

  private show(number: string, label: string): void {
    this.number.set(number);
    this.label.set(label);
  }
}

import { Component, effect, input, signal, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type english from '../../assets/i18n/en.json';

/** Of the translation file. */
type SettingText = `settingsPage.${keyof typeof english.settingsPage}`;

/** A choice between on and off. */
export interface Setting {
  label: SettingText;
  explanation?: SettingText;
  isOnWhenUnset?: boolean;
  read(): Promise<boolean | null>;
  save(isOn: boolean): Promise<void>;
}

/** One row of the settings page; keeps a choice the moment it is made. */
@Component({
  selector: 'app-setting',
  imports: [TranslatePipe],
  template: `
    <label>
      <span>
        {{ setting().label | translate }}
        @if (setting().explanation; as explanation) {
          <small>{{ explanation | translate }}</small>
        }
      </span>
      <input
        type="checkbox"
        [checked]="isOn()"
        [disabled]="isOn() === null"
        (change)="choose($any($event.target).checked)"
      />
    </label>
  `,
  styleUrl: './setting.scss',
})
export class SettingComponent {
  readonly setting = input.required<Setting>();

  /** Null until known: a busy device may take seconds to say. */
  protected readonly isOn = signal<boolean | null>(null);

  constructor() {
    effect(async () => {
      const { isOnWhenUnset = false, read } = this.setting();
      const before = untracked(this.isOn);
      const isOn = (await read()) ?? isOnWhenUnset;
      // what was chosen meanwhile is newer
      if (this.isOn() === before) this.isOn.set(isOn);
    });
  }

  protected choose(isOn: boolean): void {
    this.isOn.set(isOn);
    void this.setting().save(isOn);
  }
}

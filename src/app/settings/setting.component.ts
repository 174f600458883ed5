import { Component, effect, input, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';

/** A choice between on and off. */
export interface Setting {
  /** A key of the translation file, as is the explanation. */
  label: string;
  explanation?: string;
  isOnWhenUnset?: boolean;
  read(): Promise<boolean | null>;
  save(isOn: boolean): Promise<void>;
}

/** One row of the settings page; keeps a choice the moment it is made. */
@Component({
  selector: 'app-setting',
  imports: [IonCheckbox, IonItem, TranslatePipe],
  template: `
    <ion-item lines="none">
      <ion-checkbox justify="space-between" [checked]="isOn()" (ionChange)="choose($event.detail.checked)">
        {{ setting().label | translate }}
        @if (setting().explanation; as explanation) {
          <small>{{ explanation | translate }}</small>
        }
      </ion-checkbox>
    </ion-item>
  `,
  styleUrl: './setting.scss',
})
export class SettingComponent {
  readonly setting = input.required<Setting>();

  protected readonly isOn = signal(false);

  constructor() {
    effect(async () => {
      const { isOnWhenUnset = false, read } = this.setting();
      this.isOn.set((await read()) ?? isOnWhenUnset);
    });
  }

  protected choose(isOn: boolean): void {
    this.isOn.set(isOn);
    void this.setting().save(isOn);
  }
}

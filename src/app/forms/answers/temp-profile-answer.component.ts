import { Component, computed, inject, signal } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import dayjs from 'dayjs';
import type { SensorAdmin } from '../../reports/dashboard';
import { DashboardActions } from '../../reports/dashboard-actions';
import { Confirmation } from '../../services/confirmation';
import { Logger, LogLevel } from '../../services/logger';
import { Modals } from '../../services/modals';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { GrowingListDirective } from '../../ui/growing-list.directive';
import { dayJustEnded } from '../engine/past-midnight';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { earlierTemperatures } from './earlier-temperatures';
import { FoodItem } from './food-item';
import { FoodItemSetUpComponent } from './food-item-set-up.component';
import { FoodItemComponent } from './food-item.component';
import { PickedItemComponent } from './picked-item.component';
import {
  getTargetTemperature,
  parseProfileSettings,
  parseTemperatureProfile,
  profileDuration,
  profileRows,
  type TemperatureProfileSettings,
  type TemperatureProfileValue,
} from './temperature-profile';
import { TemperatureProfileChartComponent } from './temperature-profile-chart.component';

const labelOf = ({ sensorId, name }: SensorAdmin) => (name ? `${sensorId} (${name})` : String(sensorId));

/** Starts to follow the temperature of a food item by a remote sensor, and shows what the sensor has found. */
@Component({
  selector: 'app-temp-profile-answer',
  imports: [
    AnswerFrameComponent,
    FoodItemComponent,
    FoodItemSetUpComponent,
    GrowingListDirective,
    IonButton,
    IonIcon,
    PickedItemComponent,
    TemperatureProfileChartComponent,
  ],
  templateUrl: './temp-profile-answer.component.html',
  styleUrl: './temp-profile-answer.component.scss',
})
export class TempProfileAnswerComponent extends AnswerCommonComponent {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly confirmation = inject(Confirmation);
  private readonly dashboardActions = inject(DashboardActions);
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);

  private readonly questionSettings = this.parseSettings();
  /** The profile that was started before; from then on it can only be looked at, and ended. */
  protected readonly saved = parseTemperatureProfile(this.field.fieldData, this.questionSettings);
  protected readonly settings: TemperatureProfileSettings = this.saved ?? this.questionSettings;
  protected readonly foodItem = new FoodItem(
    this.store.selectSignal(({ resourceState }) => resourceState.resourceList),
    this.field.question.resourceId,
    this.saved,
  );
  protected readonly rows = this.saved ? profileRows(this.saved) : [];
  protected readonly targetTemperature = getTargetTemperature(this.settings.limits);

  private readonly sensors = this.store.selectSignal(({ dashboardState }) => dashboardState.sensors);
  private readonly sensorId = signal(this.saved?.serialNumber ?? '');
  protected readonly sensorName = signal(this.saved ? this.saved.model || 'Sensor' : '');
  protected readonly canSave = computed(() => !!this.foodItem.name() && !!this.sensorId());

  private readonly now = Date.now();
  protected readonly isFinished = !!this.saved?.profileEndTime && this.saved.profileEndTime < this.now;
  protected readonly isRunning =
    !!this.saved?.profileStartTime &&
    this.saved.profileStartTime <= this.now &&
    !this.isFinished &&
    !this.saved.autoStop &&
    !this.saved.cancelled;

  protected readonly timeOf = (time: number) => dayjs(time).format('h:mm A');
  protected readonly oldValue = earlierTemperatures;

  constructor() {
    super();
    const { currentDate, selectedDate } = this.store.getState();
    const isPast = selectedDate !== currentDate && selectedDate !== dayJustEnded();
    if (!this.saved && !this.field.readOnly && isPast) void this.refusePastDate();
  }

  protected async selectSensor(): Promise<void> {
    const sensors = this.sensors();
    if (!sensors) {
      this.dashboardActions.loadSensors();
      this.appActions.showAlertMessage('The list of sensors has not arrived yet. Please try again in a moment.');
      return;
    }
    const load = async () => (await import('../../ui/item-select-list.component')).ItemSelectListComponent;
    const itemList = sensors.map(sensor => ({ sensorId: sensor.sensorId, name: labelOf(sensor) }));
    const props = { type: 'maintenance', itemList, title: 'Sensors' };
    const { data } = await this.modals.open<SensorAdmin>('Sensors', load, props);
    if (!data) return;
    this.sensorId.set(String(data.sensorId));
    this.sensorName.set(data.name);
    this.hasChanged.set(true);
  }

  protected async cancelTemperatureProfile(): Promise<void> {
    const question = 'Are you sure you want to stop recording temperatures?';
    if (this.saved && (await this.confirmation.ask('Cancel Profile', question, 'Yes'))) {
      this.emit({ ...this.saved, cancelled: Date.now() });
    }
  }

  protected update(): void {
    if (!this.saved) this.emit(this.newProfile());
    else if (this.hasChanged()) this.emit(this.saved);
    else this.dismiss();
  }

  private newProfile(): TemperatureProfileValue {
    const start = Date.now();
    const duration = profileDuration(this.settings.limits);
    return {
      ...this.foodItem.toSave(),
      model: this.sensorName(),
      serialNumber: this.sensorId(),
      values: [],
      ...this.settings,
      profileStartTime: start,
      profileDuration: duration,
      profileEndTime: start + duration,
    };
  }

  private emit(profile: TemperatureProfileValue): void {
    this.save(profile, { unitSymbol: '°C', unitName: 'Celsius' });
  }

  private parseSettings(): TemperatureProfileSettings {
    try {
      return parseProfileSettings(this.field.question.answerChoices);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'temp-profile-answer.component', 'parseSettings', 'Parse error:', error);
      return parseProfileSettings(null);
    }
  }

  private async refusePastDate(): Promise<void> {
    const alert = await this.alertController.create({
      header: 'Alert',
      message: 'As a Temperature Profile is measured in real time, you cannot create a profile for a past date',
      buttons: ['Ok'],
    });
    await alert.present();
    await alert.onDidDismiss();
    this.dismiss();
  }
}

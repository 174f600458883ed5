import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ToastController } from '@ionic/angular/toast-controller';
import { AudioService } from '../../services/audio-service';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { DebounceClickDirective } from '../../ui/debounce-click.directive';
import { GrowingListDirective } from '../../ui/growing-list.directive';
import { earlierTemperatures } from './earlier-temperatures';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { AnswerPopup } from './answer-popup';
import { FoodItem } from './food-item';
import { FoodItemSetUpComponent } from './food-item-set-up.component';
import { FoodItemComponent } from './food-item.component';
import { ProbeConnection } from './probe-connection';
import {
  addMeasurement,
  isOutOfLimit,
  isOutOfRange,
  parseProbeReading,
  type ProbeReadingValue,
  type RecordedTemperature,
  roundTemperature,
  savedTemperatures,
  temperatureText,
  visibleTemperature,
} from './probe-readings';
import { temperatureBar } from './temperature-bar';
import { TemperatureGaugeComponent } from './temperature-gauge.component';
import { ThresholdSheetComponent } from './threshold-sheet.component';
import { ThresholdCheck } from './thresholds';

const MANUAL_INPUT = 'Manual input';
const SERIAL_NUMBER_LENGTH = 8;

/** Takes temperatures of a food item, from a Bluetooth probe or typed by hand. */
@Component({
  selector: 'app-bluetooth-temperature-answer',
  imports: [
    AnswerFrameComponent,
    DebounceClickDirective,
    FoodItemComponent,
    FoodItemSetUpComponent,
    GrowingListDirective,
    IonButton,
    IonIcon,
    TemperatureGaugeComponent,
    ThresholdSheetComponent,
  ],
  templateUrl: './bluetooth-temperature-answer.component.html',
  styleUrl: './bluetooth-temperature-answer.component.scss',
  providers: [ProbeConnection],
})
export class BluetoothTemperatureAnswerComponent extends AnswerCommonComponent {
  private readonly answerPopup = inject(AnswerPopup);
  private readonly audioService = inject(AudioService);
  protected readonly probe = inject(ProbeConnection);
  private readonly toastController = inject(ToastController);

  private readonly question = this.field.question;
  private readonly saved = parseProbeReading(this.field.fieldData);
  protected readonly foodItem = new FoodItem(
    inject(AppStore).selectSignal(({ resourceState }) => resourceState.resourceList),
    this.question.resourceId,
    this.saved,
  );
  protected readonly bar = temperatureBar(this.question);

  protected readonly recordedTemperatures = signal(savedTemperatures(this.saved, this.question.probeRecordingMode));
  protected readonly thresholds = new ThresholdCheck(
    this.question,
    this.field.notes,
    this.recordedTemperatures().map(({ temperature }) => temperature),
  );
  private hasNewReading = false;

  protected readonly isConnected = computed(() => this.probe.state() === 'Connected');
  protected readonly isSearching = computed(() => ['Scanning', 'Connecting'].includes(this.probe.state()));
  /** What the gauge shows: the probe's temperature, or without a probe the last one that was typed. */
  protected readonly shownTemperature = linkedSignal({
    source: () => ({ measured: this.probe.temperature(), isSearching: this.isSearching() }),
    computation: ({ measured }) => measured,
  });
  protected readonly takesSamples = ![
    Configuration.HIGH_RECORD,
    Configuration.LOW_RECORD,
    Configuration.ALL_TEMP_RECORD,
  ].some(mode => mode === this.question.probeRecordingMode);
  protected readonly canSave = computed(
    () => !!this.foodItem.name() && this.recordedTemperatures().some(({ isSelected }) => isSelected),
  );

  /** In milliseconds: a gloved finger may tap twice where it means once. */
  protected readonly bounce = 300;
  protected readonly isOutOfRange = (temperature: number | null) =>
    temperature !== null && isOutOfRange(temperature, this.question);
  protected readonly visibleTemperature = visibleTemperature;
  protected readonly oldValue = earlierTemperatures;

  constructor() {
    super();
    this.audioService.preload('temperatureRead', 'assets/audio/success.wav');
    this.probe.events$.pipe(takeUntilDestroyed()).subscribe(event => {
      if (event.type === 'Sensor') this.addMeasurement(event.temperature, { isRunningValue: true });
      else if (event.notif === 'Button pressed') void this.takeSample();
    });
    if (!this.foodItem.isUnknown()) this.open();
  }

  override hasNew(): boolean {
    return super.hasNew() || this.hasNewReading;
  }

  protected setUpFoodItem(name: string): void {
    this.foodItem.setUp(name);
    this.open();
  }

  protected async takeSample(): Promise<void> {
    const temperature = this.probe.temperature();
    if (temperature === null || !this.takesSamples) return;
    void this.audioService.play('temperatureRead');
    await this.addByHand(temperature, false);
  }

  protected async showManualInput(): Promise<void> {
    this.probe.disconnect();
    const result = await this.answerPopup.edit(
      {
        answerType: Configuration.NUMERIC_ANSWER_TYPE,
        questionText: 'Enter temperature',
        precision: 1,
        disablePicture: true,
      },
      { backdropDismiss: false },
    );
    if (typeof result?.value !== 'number') return;
    if ((await this.addByHand(result.value, true)) && !this.isConnected()) this.shownTemperature.set(result.value);
  }

  protected toggle(toggled: RecordedTemperature): void {
    this.recordedTemperatures.update(recorded =>
      recorded.map(entry => (entry === toggled ? { ...entry, isSelected: !entry.isSelected } : entry)),
    );
    this.hasChanged.set(true);
  }

  protected update(): void {
    this.probe.disconnect();
    const selected = this.recordedTemperatures().filter(({ isSelected }) => isSelected);
    if (this.thresholds.holdsBack(selected.map(({ temperature }) => temperature))) return;
    const { model, serialNumber } = this.device();
    const value: ProbeReadingValue = {
      model,
      ...this.foodItem.toSave(),
      serialNumber,
      values: selected.map(({ epochTime, temperature, isManual }) => ({
        date: epochTime,
        value: temperatureText(temperature),
        ...(isManual && { isManual }),
      })),
    };
    this.save(value, { unitSymbol: '°C', unitName: 'Celsius' });
  }

  /** A view of the answer needs no probe. */
  private open(): void {
    if (!this.field.readOnly) void this.probe.open();
  }

  /** Answers false, and says why, for a temperature that the question does not take. */
  private async addByHand(temperature: number, isManual: boolean): Promise<boolean> {
    if (!isOutOfLimit(temperature, this.question)) {
      this.addMeasurement(temperature, { isManual });
      return true;
    }
    const message = `The value ${visibleTemperature(temperature)} is outside of the limits.`;
    const toast = await this.toastController.create({ message, duration: 2000, position: 'middle' });
    await toast.present();
    return false;
  }

  private addMeasurement(temperature: number, { isManual = false, isRunningValue = false }): void {
    const measurement = {
      isSelected: true,
      epochTime: Date.now(),
      temperature: roundTemperature(temperature),
      isManual,
    };
    const mode = this.question.probeRecordingMode;
    const former = this.recordedTemperatures();
    this.recordedTemperatures.set(addMeasurement(former, measurement, mode, isRunningValue));
    if (this.recordedTemperatures() === former) return;
    this.hasNewReading = true;
    this.hasChanged.set(true);
  }

  private device(): Pick<ProbeReadingValue, 'model' | 'serialNumber'> {
    const { model, serialNumber } = this.saved ?? {};
    if (!this.hasNewReading && model && serialNumber) return { model, serialNumber };
    const probe = this.probe.probe();
    if (!probe) return { model: MANUAL_INPUT, serialNumber: MANUAL_INPUT };
    const name = probe.dev.name ?? '';
    return { model: name, serialNumber: name.slice(0, SERIAL_NUMBER_LENGTH) };
  }
}

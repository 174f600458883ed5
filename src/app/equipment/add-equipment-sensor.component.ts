import { Component, DestroyRef, inject, Injector, input, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { Capacitor } from '@capacitor/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { finalize } from 'rxjs';
import { AppActions } from '../store/app-actions';
import { followForm } from '../ui/follow-form';
import { FormTextInputComponent } from '../ui/form-text-input.component';
import type { Equipment } from './equipment';
import { EquipmentService } from './equipment-service';
import { explainSensorFailure } from './sensor-set-up';

const NOT_ASSIGNED =
  'Sorry, this sensor could not be assigned automatically. Please contact Support and they can add it for you';

/** Adds a sensor to an item. Closes with true once that has it, with false to scan again, and with null to leave it. */
@Component({
  selector: 'app-add-equipment-sensor',
  imports: [
    FormTextInputComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonTitle,
    IonToolbar,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  templateUrl: './add-equipment-sensor.component.html',
  styles: `
    main {
      display: grid;
      gap: 20px;
      max-width: 480px;
      margin: 0 auto;
      padding: 20px 16px 24px;
    }
    h2 {
      margin: 8px 0;
      font-size: 1rem;
      font-weight: 650;
    }
    p {
      margin: 0;
      color: var(--app-muted);
      line-height: 1.45;
    }
  `,
})
export class AddEquipmentSensorComponent implements OnInit {
  private readonly appActions = inject(AppActions);
  private readonly destroyRef = inject(DestroyRef);
  private readonly equipmentService = inject(EquipmentService);
  private readonly ownModal = inject(IonModalToken);

  readonly equipment = input.required<Equipment>();
  readonly sensorId = input<string | null>();
  readonly securityCode = input<string | null>();

  /** In a browser there is nothing to go back to. */
  protected readonly canScan = Capacitor.isNativePlatform();
  protected readonly form = new FormGroup({
    sensorId: new FormControl('', { nonNullable: true, validators: Validators.required }),
    securityCode: new FormControl('', { nonNullable: true }),
  });
  protected readonly isInvalid = followForm(this.form, () => this.form.invalid, inject(Injector));
  protected readonly isConnecting = signal(false);

  ngOnInit(): void {
    this.form.setValue({ sensorId: this.sensorId() ?? '', securityCode: this.securityCode() ?? '' });
  }

  protected addSensor(): void {
    if (this.form.invalid || this.isConnecting()) return;
    this.isConnecting.set(true);
    const { sensorId, securityCode } = this.form.getRawValue();
    this.equipmentService
      .addSensor(sensorId, securityCode, this.equipment().plantId)
      .pipe(
        finalize(() => this.isConnecting.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next: isAdded => (isAdded ? this.close(true) : this.showError(NOT_ASSIGNED)),
        error: failure => this.showError(explainSensorFailure(failure, NOT_ASSIGNED)),
      });
  }

  protected close(result: boolean | null): void {
    void this.ownModal.dismiss(result);
  }

  private showError(message: string): void {
    this.appActions.showAlertMessage(message, 'Error');
  }
}

import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import dayjs from 'dayjs';
import { CheckIn } from './check-in';

/** Says whether the user is on a site, and lets them come and go. */
@Component({
  selector: 'app-check-in-card',
  imports: [IonButton, IonIcon],
  template: `
    @if (checkIn.visit(); as visit) {
      <ion-icon class="here" src="assets/icon/mdi/how_to_reg.svg" aria-hidden="true" />
      <div>
        <b class="here">Checked in</b>
        <small>{{ visit.siteName }}, {{ since() }}</small>
        @if (visit.isSavedOffline) {
          <small class="unseen">Not sent yet, so others cannot see it</small>
        }
      </div>
      <ion-button fill="outline" [disabled]="checkIn.isSaving()" (click)="checkIn.checkOut()">Check Out</ion-button>
    } @else {
      <ion-icon src="assets/icon/mdi/login.svg" aria-hidden="true" />
      <div>
        <b>Not checked in</b>
        <small>Let others know that you are on site</small>
      </div>
      <ion-button [disabled]="checkIn.isSaving()" (click)="checkIn.checkIn()">Check In</ion-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 12px;
      min-height: 72px;
      box-sizing: border-box;
      padding: 12px 14px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
    ion-icon {
      flex: none;
      color: var(--ion-color-primary);
      font-size: 1.75rem;
    }
    div {
      display: grid;
      flex: 1 1 6rem;
    }
    b {
      font-weight: 600;
    }
    .here {
      color: var(--app-answered);
    }
    small {
      color: var(--app-muted);
      font-size: 0.8125rem;
    }
    .unseen {
      color: var(--app-late);
    }
    ion-button {
      flex: none;
      margin: 0;
    }
  `,
})
export class CheckInCardComponent {
  protected readonly checkIn = inject(CheckIn);

  /** A visit that was never ended tells its day too. */
  protected readonly since = computed(() => {
    const arrival = dayjs(Number(this.checkIn.visit()?.answerDate));
    return arrival.format(arrival.isSame(dayjs(), 'day') ? 'h:mm A' : 'ddd, DD MMM h:mm A');
  });
}

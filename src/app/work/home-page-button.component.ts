import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRippleEffect } from '@ionic/angular/ion-ripple-effect';

/** One of the large round ways into the day's work. */
@Component({
  selector: 'app-home-page-button',
  imports: [IonIcon, IonRippleEffect],
  template: `
    <button type="button" [disabled]="isDisabled()" (click)="buttonClick.emit()">
      <span class="circle" [class.active]="isActive()" [class.animated]="isAnimated() && !isDisabled()">
        <span class="ion-activatable">
          <ion-icon [src]="'assets/icon/mdi/' + iconName() + '.svg'" aria-hidden="true" />
          @if (!isActive()) {
            <ion-ripple-effect />
          }
        </span>
        @if (badgeCount()) {
          <b>{{ badgeCount() }}</b>
        }
      </span>
      {{ label() }}
    </button>
  `,
  styleUrl: './home-page-button.component.scss',
})
export class HomePageButtonComponent {
  readonly iconName = input.required<string>();
  readonly label = input.required<string>();
  readonly badgeCount = input(0);
  readonly isActive = input(false);
  readonly isAnimated = input(false);
  readonly isDisabled = input(false);
  readonly buttonClick = output();
}

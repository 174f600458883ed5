import { Directive, ElementRef, inject } from '@angular/core';
import { AppStore } from '../store/app-store';

/** The weeks of every calendar begin on the day on which the organisation's do. */
@Directive({ selector: 'ion-datetime' })
export class OwnWeekDirective {
  constructor() {
    const calendar = inject<ElementRef<HTMLIonDatetimeElement>>(ElementRef).nativeElement;
    calendar.firstDayOfWeek = inject(AppStore).getState().organisationState?.startOfWeekDay ?? 0;
  }
}

import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ppeImageLookup } from './ppe-images';

/** The picture of a piece of standard protective equipment. */
@Component({
  selector: 'app-ppe-icon',
  imports: [IonIcon],
  template: '<ion-icon [src]="path()" aria-hidden="true" />',
  styles: `
    :host {
      display: grid;
      flex: none;
      box-sizing: border-box;
      width: 3rem;
      height: 3rem;
      border-radius: 50%;
      background: var(--ppe-background, var(--app-accent));
      color: var(--ppe-colour, #17212b);
      font-size: 2rem;
      place-items: center;
    }
  `,
})
export class PpeIconComponent {
  readonly name = input.required<string>();
  protected readonly path = computed(() => `assets/icon/ppe/${ppeImageLookup[this.name()]}`);
}

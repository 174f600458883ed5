import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FormIconPngToSvgPipe } from './form-icon.pipe';

const GENERIC_ICON = 'assets/icon/mdi/form_type_generic.svg';
const drawings = new FormIconPngToSvgPipe();

/** The icon of a form, in the colour of the text around it; the generic one where the app lacks what the server names. */
@Component({
  selector: 'app-form-icon',
  imports: [IonIcon],
  template: `<ion-icon [src]="src()" aria-hidden="true" />`,
  styles: `
    :host {
      display: inline-flex;
    }
  `,
})
export class FormIconComponent {
  readonly icon = input.required<string | null | undefined>();

  protected readonly src = computed(() => {
    const drawing = drawings.transform(this.icon() ?? '');
    return drawing.endsWith('.svg') ? drawing : GENERIC_ICON;
  });
}

import { Component, computed, input } from '@angular/core';
import { FormIconPngToSvgPipe } from './form-icon.pipe';

const GENERIC_ICON = 'assets/icon/mdi/form_type_generic.svg';
const drawings = new FormIconPngToSvgPipe();

/** The icon of a form, in the colour of the text around it; the generic one where the app lacks what the server names. */
@Component({
  selector: 'app-form-icon',
  template: '',
  host: { '[style.--icon]': `'url(/' + src() + ')'`, 'aria-hidden': 'true' },
  styles: `
    :host {
      display: inline-block;
      width: 1em;
      height: 1em;
      background: currentcolor;
      mask: var(--icon) center / contain no-repeat;

      /* see row-icon.component.ts */
      @media (forced-colors: active) {
        background: CanvasText;
      }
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

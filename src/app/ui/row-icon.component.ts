import { Component, input } from '@angular/core';

/** An icon of a long list: the browser draws it, where an `ion-icon` is built anew in each row. */
@Component({
  selector: 'row-icon',
  template: '',
  host: { '[style.--icon]': `'url(/assets/icon/mdi/' + name() + '.svg)'`, 'aria-hidden': 'true' },
  styles: `
    :host {
      display: inline-block;
      width: 1em;
      height: 1em;
      background: currentcolor;
      mask: var(--icon) center / contain no-repeat;

      /* the system's own few colours would make it as light as what is under it */
      @media (forced-colors: active) {
        background: CanvasText;
      }
    }
  `,
})
export class RowIconComponent {
  readonly name = input.required<string>();
}

import { Component, input } from '@angular/core';

/** A piece in one of its states, with the state's name above it. */
@Component({
  selector: 'app-sample',
  template: `
    <section [attr.aria-label]="name()">
      <h2>{{ name() }}</h2>
      <ng-content />
    </section>
  `,
  styles: `
    :host {
      display: block;
      margin-bottom: 32px;
      break-inside: avoid;
    }
    h2 {
      margin: 0 0 8px;
      color: var(--app-muted);
      font-size: 0.8125rem;
      font-weight: 600;
    }
  `,
})
export class SampleComponent {
  readonly name = input.required<string>();
}

import { Component, input } from '@angular/core';

/** A dot for each page of a wizard; the current one is filled. */
@Component({
  selector: 'page-progress-indicator',
  template: `
    @for (page of pageNumbers(); track page) {
      <span [class.current]="page === currentPageNumber()"></span>
    }
  `,
  host: {
    role: 'img',
    '[attr.aria-label]': "'Page ' + (pageNumbers().indexOf(currentPageNumber()!) + 1) + ' of ' + pageNumbers().length",
  },
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 8px;
      height: 24px;
    }
    span {
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: var(--ion-text-color);
      opacity: 0.3;
      transition:
        background 0.3s,
        opacity 0.3s;
    }
    .current {
      background: var(--ion-color-primary);
      opacity: 1;
    }
  `,
})
export class PageProgressIndicatorComponent {
  readonly pageNumbers = input<number[]>([]);
  readonly currentPageNumber = input<number>();
}

import { afterNextRender, DestroyRef, Directive, ElementRef, inject, signal } from '@angular/core';

const ROWS_AT_ONCE = 100;

/** Of a list that may be very long, draws as much as its reader has come to. */
@Directive({ selector: '[growingList]', exportAs: 'growingList' })
export class GrowingListDirective {
  readonly count = signal(ROWS_AT_ONCE);

  constructor() {
    const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const end = document.createElement('div');
    const observer = new IntersectionObserver(([{ isIntersecting }]) => {
      if (isIntersecting) this.count.update(count => count + ROWS_AT_ONCE);
    });
    afterNextRender(() => {
      list.append(end);
      observer.observe(end);
    });
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}

import { afterNextRender, DestroyRef, Directive, ElementRef, inject, signal } from '@angular/core';

/** More than a screen shows, and few enough to be there at once. */
const FIRST_ROWS = 30;
const MORE_ROWS = 100;

/** Of a list that may be very long, draws as much as its reader has come to. */
@Directive({ selector: '[growingList]', exportAs: 'growingList' })
export class GrowingListDirective {
  readonly count = signal(FIRST_ROWS);

  constructor() {
    const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const end = document.createElement('div');
    const observer = new IntersectionObserver(([{ isIntersecting }]) => {
      if (isIntersecting) this.count.update(count => count + MORE_ROWS);
    });
    afterNextRender(() => {
      list.append(end);
      observer.observe(end);
    });
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}

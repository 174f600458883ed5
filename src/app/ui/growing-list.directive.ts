import { afterNextRender, DestroyRef, Directive, ElementRef, inject, signal } from '@angular/core';

/** About a screen of a phone: few enough to be there at once. */
const ROWS = 12;

/** Of a list that may be very long, draws as much as its reader has come to. */
@Directive({ selector: '[growingList]', exportAs: 'growingList' })
export class GrowingListDirective {
  readonly count = signal(ROWS);

  constructor() {
    const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const end = document.createElement('div');
    // no entry of the list
    end.ariaHidden = 'true';
    const endObserver = new IntersectionObserver(
      entries => {
        if (entries.at(-1)!.isIntersecting) this.count.update(count => count + ROWS);
      },
      { scrollMargin: '100%' },
    );
    // whatever has been drawn may still leave room
    const listObserver = new ResizeObserver(() => {
      endObserver.unobserve(end);
      endObserver.observe(end);
    });
    afterNextRender(() => {
      list.append(end);
      listObserver.observe(list);
    });
    inject(DestroyRef).onDestroy(() => {
      endObserver.disconnect();
      listObserver.disconnect();
    });
  }
}

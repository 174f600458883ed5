import { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { afterNextRender, DestroyRef, Directive, inject, input } from '@angular/core';

/** Opens a virtual list at the row that is chosen. Its page may still be hidden when the list is made. */
@Directive({ selector: 'cdk-virtual-scroll-viewport[beginAt]' })
export class BeginAtDirective {
  readonly beginAt = input.required<number>();

  constructor() {
    const viewport = inject(CdkVirtualScrollViewport);
    const observer = new ResizeObserver(([{ contentRect }]) => {
      if (!contentRect.height) return;
      observer.disconnect();
      viewport.checkViewportSize();
      // with the row before it, so that it does not look like the first one
      if (this.beginAt() > 1) viewport.scrollToIndex(this.beginAt() - 1);
    });
    afterNextRender(() => observer.observe(viewport.scrollable.getElementRef().nativeElement));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}

import { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Directive, inject, input, type OnInit } from '@angular/core';

/** Draws the first rows of a virtual list together with its page, before the list has been measured. */
@Directive({ selector: 'cdk-virtual-scroll-viewport[firstRows]' })
export class FirstRowsDirective implements OnInit {
  private readonly viewport = inject(CdkVirtualScrollViewport);
  readonly firstRows = input.required<number>();

  ngOnInit(): void {
    this.viewport.setRenderedRange({ start: 0, end: this.firstRows() });
  }
}

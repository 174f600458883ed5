import {
  type CdkVirtualScrollViewport,
  VIRTUAL_SCROLL_STRATEGY,
  type VirtualScrollStrategy,
} from '@angular/cdk/scrolling';
import { Directive, effect, forwardRef, input } from '@angular/core';
import { distinctUntilChanged, Subject } from 'rxjs';

/** Draws the rows in view and some around them; rows may differ in height, which is known. */
class RowHeightsStrategy implements VirtualScrollStrategy {
  private readonly index$ = new Subject<number>();
  readonly scrolledIndexChange = this.index$.pipe(distinctUntilChanged());
  private viewport?: CdkVirtualScrollViewport;
  /** Where each row begins, and where the last one ends. */
  private edges = [0];

  constructor(private readonly buffer: number) {}

  setHeights(heights: readonly number[]): void {
    this.edges = [0];
    for (const height of heights) this.edges.push(this.edges.at(-1)! + height);
    this.draw();
  }

  attach(viewport: CdkVirtualScrollViewport): void {
    this.viewport = viewport;
    this.draw();
  }

  detach(): void {
    this.index$.complete();
    this.viewport = undefined;
  }

  onContentScrolled(): void {
    this.draw();
  }

  onDataLengthChanged(): void {
    this.draw();
  }

  onContentRendered(): void {
    // heights are known beforehand
  }

  onRenderedOffsetChanged(): void {
    // set by this alone
  }

  scrollToIndex(index: number, behavior: ScrollBehavior): void {
    this.viewport?.scrollToOffset(this.edges[index] ?? 0, behavior);
  }

  private draw(): void {
    const { viewport, edges } = this;
    if (!viewport) return;
    const top = viewport.measureScrollOffset();
    const start = this.rowAt(top - this.buffer);
    const end = Math.min(this.rowAt(top + viewport.getViewportSize() + this.buffer) + 1, edges.length - 1);
    viewport.setTotalContentSize(edges.at(-1)!);
    viewport.setRenderedRange({ start, end });
    viewport.setRenderedContentOffset(edges[start]);
    this.index$.next(this.rowAt(top));
  }

  /** The row that a distance from the top falls on. */
  private rowAt(offset: number): number {
    let [low, high] = [0, Math.max(0, this.edges.length - 2)];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.edges[middle] <= offset) low = middle;
      else high = middle - 1;
    }
    return low;
  }
}

const BUFFER_PX = 1000;

/** For a long list whose rows are of a few known heights. */
@Directive({
  selector: 'cdk-virtual-scroll-viewport[rowHeights]',
  providers: [
    {
      provide: VIRTUAL_SCROLL_STRATEGY,
      useFactory: (list: RowHeightsDirective) => list.strategy,
      deps: [forwardRef(() => RowHeightsDirective)],
    },
  ],
})
export class RowHeightsDirective {
  readonly strategy = new RowHeightsStrategy(BUFFER_PX);

  readonly rowHeights = input.required<readonly number[]>();

  constructor() {
    effect(() => this.strategy.setHeights(this.rowHeights()));
  }
}

import { computed, linkedSignal, type Signal } from '@angular/core';

const ROWS_AT_ONCE = 50;

/**
 * Draws a long list whose rows are as high as their text, which a virtual list cannot do: a part of it when it opens,
 * and more each time that its reader comes near the end of what is drawn.
 */
export function drawnRows<Row>(rows: Signal<readonly Row[]>) {
  const count = linkedSignal({ source: rows, computation: () => ROWS_AT_ONCE });
  return {
    rows: computed(() => rows().slice(0, count())),
    drawMore({ scrollTop, clientHeight, scrollHeight }: HTMLElement): void {
      if (scrollTop + 3 * clientHeight > scrollHeight) count.update(drawn => drawn + ROWS_AT_ONCE);
    },
  };
}

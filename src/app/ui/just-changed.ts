import type { Signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { map, skip, startWith, switchMap, timer } from 'rxjs';

/** As long as a finger needs that is on its way already. */
const REST_MS = 500;

/** True for half a second after a change that moves things on the page: a tap was meant for what stood there before. */
export const justChanged = (value: Signal<unknown>): Signal<boolean> =>
  toSignal(
    toObservable(value).pipe(
      skip(1),
      switchMap(() =>
        timer(REST_MS).pipe(
          map(() => false),
          startWith(true),
        ),
      ),
    ),
    { initialValue: false },
  );

import type { Injector, Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl } from '@angular/forms';
import { map, startWith } from 'rxjs';

/** What is true of a form now and after each change to it. */
export const followForm = <Value>(form: AbstractControl, read: () => Value, injector: Injector): Signal<Value> =>
  toSignal(form.events.pipe(startWith(null), map(read)), { injector, requireSync: true });

import { inject, Injectable } from '@angular/core';
import { finalize, from, type Observable, switchMap } from 'rxjs';
import { Turns } from '../../services/turns';
import { AppStore } from '../../store/app-store';
import type { FormAndInstance } from './form';
import { isSameInstance } from './instance-identity';

interface FormBeingSaved {
  /** As it was last open, with all that was saved since. */
  form: FormAndInstance;
  turns: Turns;
  count: number;
}

/**
 * One save at a time for a form, whatever is slow: each takes the newest answers and the ids that the former one has
 * brought, also when the form's page has closed meanwhile. Other forms do not wait for it.
 */
@Injectable({ providedIn: 'root' })
export class FormsBeingSaved {
  private readonly store = inject(AppStore);
  private readonly forms = new Set<FormBeingSaved>();

  /** The form with the answers that are still on their way. */
  find(instance: Parameters<typeof isSameInstance>[0]): FormAndInstance | undefined {
    return this.entryOf(instance)?.form;
  }

  /** Runs when the former saves of the open form have ended, with the form as it is then. */
  inTurn<Result>(open: FormAndInstance, save: (form: FormAndInstance) => Observable<Result>): Observable<Result> {
    const entry = this.entryOf(open) ?? { form: open, turns: new Turns(), count: 0 };
    entry.form = open;
    entry.count++;
    this.forms.add(entry);
    let end!: () => void;
    const ended = new Promise<void>(resolve => (end = resolve));
    const begun = new Promise<void>(resolve => {
      void entry.turns.take(() => {
        resolve();
        return ended;
      });
    });
    return from(begun).pipe(
      switchMap(() => save(this.newest(entry))),
      finalize(() => {
        end();
        if (!--entry.count) this.forms.delete(entry);
      }),
    );
  }

  /** What a save has brought, for those that wait. */
  update(change: (form: FormAndInstance) => FormAndInstance): void {
    for (const entry of this.forms) entry.form = change(entry.form);
  }

  private newest(entry: FormBeingSaved): FormAndInstance {
    const open = this.store.getState().formState.selectedFormAndInstance;
    if (open && isSameInstance(open, entry.form)) entry.form = open;
    return entry.form;
  }

  private entryOf(instance: Parameters<typeof isSameInstance>[0]): FormBeingSaved | undefined {
    return [...this.forms].find(({ form }) => isSameInstance(form, instance));
  }
}

import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { finalize, from, type Observable, switchMap } from 'rxjs';
import { Turns } from '../../services/turns';
import { AppStore } from '../../store/app-store';
import type { FormAndInstance } from './form';
import { type Identity, isSameInstance } from './instance-identity';

interface FormBeingSaved {
  instance: Identity;
  /** As a page last had it open, with all that was saved since. */
  open?: FormAndInstance;
  /** As the last of these saves sent it that came through. */
  sent?: FormAndInstance;
  turns: Turns;
  count: number;
}

/** One save at a time for a form, whatever is slow. Other forms do not wait for it. */
@Injectable({ providedIn: 'root' })
export class FormsBeingSaved {
  private readonly store = inject(AppStore);
  private readonly forms = new Set<FormBeingSaved>();

  constructor() {
    // a browser keeps nothing of them: it asks before the page is closed over their answers
    const holdBack = (leaving: Event) => this.count && leaving.preventDefault();
    if (!Capacitor.isNativePlatform()) addEventListener('beforeunload', holdBack);
  }

  /** How many forms neither the server nor the device has yet. */
  get count(): number {
    return this.forms.size;
  }

  /** The form with the answers that are still on their way. */
  find(instance: Identity): FormAndInstance | undefined {
    return this.entryOf(instance)?.open;
  }

  /** Runs when the former saves of the form have ended. */
  inTurn<Result>(instance: Identity, save: () => Observable<Result>): Observable<Result> {
    return this.queue(this.enter(instance), save);
  }

  /**
   * The same for the open form: the save takes its newest answers and the ids that the former one has brought, also when
   * its page has closed meanwhile. It also learns what the former one has sent, if that came through.
   */
  openInTurn<Result>(
    open: FormAndInstance,
    save: (form: FormAndInstance, sent?: FormAndInstance) => Observable<Result>,
  ): Observable<Result> {
    const entry = this.enter(open);
    entry.open = open;
    return this.queue(entry, () => {
      const { selectedFormAndInstance } = this.store.getState().formState;
      if (selectedFormAndInstance && isSameInstance(selectedFormAndInstance, entry.instance)) {
        entry.open = selectedFormAndInstance;
      }
      return save(entry.open!, entry.sent);
    });
  }

  /** What a save has brought, for those that wait. */
  update(sent: FormAndInstance, change: (form: FormAndInstance) => FormAndInstance): void {
    this.change(sent, change);
    const entry = this.entryOf(sent);
    if (entry?.open) entry.sent = sent;
  }

  /** What else happens to a form while it is saved. */
  change(instance: Identity, change: (form: FormAndInstance) => FormAndInstance): void {
    const entry = this.entryOf(instance);
    if (entry?.open) entry.open = change(entry.open);
  }

  private enter(instance: Identity): FormBeingSaved {
    const entry = this.entryOf(instance) ?? { instance, turns: new Turns(), count: 0 };
    this.forms.add(entry);
    return entry;
  }

  private queue<Result>(entry: FormBeingSaved, save: () => Observable<Result>): Observable<Result> {
    entry.count++;
    let end!: () => void;
    const ended = new Promise<void>(resolve => (end = resolve));
    const begun = new Promise<void>(resolve => {
      void entry.turns.take(() => {
        resolve();
        return ended;
      });
    });
    return from(begun).pipe(
      switchMap(save),
      finalize(() => {
        end();
        if (!--entry.count) this.forms.delete(entry);
      }),
    );
  }

  private entryOf(instance: Identity): FormBeingSaved | undefined {
    return [...this.forms].find(entry => isSameInstance(entry.open ?? entry.instance, instance));
  }
}

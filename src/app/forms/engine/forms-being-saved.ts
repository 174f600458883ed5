import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { finalize, from, type Observable, switchMap } from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { Turns } from '../../services/turns';
import { AppStore } from '../../store/app-store';
import { workWhileSignedIn } from '../../store/while-signed-in';
import { asWaiting, WaitingForms } from '../waiting/waiting-forms';
import type { FormAndInstance, FormInstance } from './form';
import { type Identity, isSameInstance } from './instance-identity';
import { isCopyOf } from './registers';

/** What a save of an open form would send by now. */
export type Prepare = (open: FormAndInstance) => FormInstance;

interface Save {
  prepare: () => FormInstance;
  /** Saves with the same one would send the same. */
  of: Prepare | FormInstance;
}

interface FormBeingSaved {
  instance: Identity;
  /** As a page last had it open, with all that was saved since. */
  open?: FormAndInstance;
  /** As the last of these saves sent it that came through. */
  sent?: FormAndInstance;
  turns: Turns;
  /** The first one is under way. */
  saves: Save[];
  /** Where a phone keeps what they are to send. */
  copy?: string;
  copyTurns: Turns;
  isCopyOutdated: boolean;
}

/**
 * One save at a time for a form, whatever is slow; other forms do not wait for it. Whatever waits is kept on a phone at
 * once, until the server has it or it waits among the forms for their upload.
 */
@Injectable({ providedIn: 'root' })
export class FormsBeingSaved {
  private readonly store = inject(AppStore);
  private readonly waitingForms = inject(WaitingForms);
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

  /** The copy of a register whose entries are still on their way. */
  findCopy(register: FormInstance): FormAndInstance | undefined {
    return [...this.forms].find(({ open }) => open && isCopyOf(open, register))?.open;
  }

  /** Runs when the former saves of the form have ended. */
  inTurn<Result>(instance: FormInstance, save: () => Observable<Result>): Observable<Result> {
    return this.queue(this.enter(instance), { of: instance, prepare: () => instance }, save);
  }

  /**
   * The same for the open form: the save takes its newest answers and the ids that the former one has brought, also when
   * its page has closed meanwhile. It also learns what the former one has sent, if that came through.
   */
  openInTurn<Result>(
    open: FormAndInstance,
    prepare: Prepare,
    save: (form: FormAndInstance, sent?: FormAndInstance) => Observable<Result>,
  ): Observable<Result> {
    const entry = this.enter(open);
    entry.open = open;
    return this.queue(entry, { of: prepare, prepare: () => prepare(entry.open!) }, () => {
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

  /** What the save under way sends, before it does so. False where the phone has no room for it, which can still send. */
  async keep(sending: FormInstance): Promise<boolean> {
    const entry = this.entryOf(sending);
    if (!entry?.saves.length) return false;
    entry.saves[0] = { of: sending, prepare: () => sending };
    return this.renewCopy(entry);
  }

  private enter(instance: Identity): FormBeingSaved {
    const entry = this.entryOf(instance) ?? {
      instance,
      turns: new Turns(),
      saves: [],
      copyTurns: new Turns(),
      isCopyOutdated: false,
    };
    this.forms.add(entry);
    return entry;
  }

  private queue<Result>(entry: FormBeingSaved, save: Save, run: () => Observable<Result>): Observable<Result> {
    entry.saves.push(save);
    // the first one keeps what it sends
    if (entry.saves.length > 1) void this.renewCopy(entry);
    let end!: () => void;
    const ended = new Promise<void>(resolve => (end = resolve));
    const begun = new Promise<void>(resolve => {
      void entry.turns.take(() => {
        resolve();
        return ended;
      });
    });
    return from(begun).pipe(
      switchMap(run),
      finalize(() => {
        end();
        entry.saves.shift();
        if (!entry.saves.length) this.forms.delete(entry);
        void this.renewCopy(entry);
      }),
    );
  }

  /** Several changes in a row are written once. */
  private renewCopy(entry: FormBeingSaved): Promise<boolean> {
    if (!Capacitor.isNativePlatform()) return Promise.resolve(false);
    entry.isCopyOutdated = true;
    return workWhileSignedIn(this.store, signal =>
      entry.copyTurns.take(async () => {
        signal.throwIfAborted();
        if (entry.isCopyOutdated) await this.writeCopy(entry, signal);
        return true;
      }),
    ).catch(error => {
      Logger.log(LogLevel.ERROR, 'forms-being-saved', 'renewCopy', error);
      return false;
    });
  }

  private async writeCopy(entry: FormBeingSaved, signal: AbortSignal): Promise<void> {
    entry.isCopyOutdated = false;
    try {
      // each takes all that is new, so the last of the same kind has what those before it would send
      const saves = entry.saves.filter(({ of }, index) => of !== entry.saves[index + 1]?.of);
      const unsent = await Promise.all(saves.map(({ prepare }) => asWaiting(prepare(), signal)));
      entry.copy = await this.waitingForms.keepCopy(unsent, signal, entry.open, entry.copy);
    } catch (error) {
      // whoever comes next must not take it for written
      entry.isCopyOutdated = true;
      throw error;
    }
  }

  private entryOf(instance: Identity): FormBeingSaved | undefined {
    return [...this.forms].find(entry => isSameInstance(entry.open ?? entry.instance, instance));
  }
}

import { inject, Injectable } from '@angular/core';
import {
  filter,
  first,
  firstValueFrom,
  fromEvent,
  ignoreElements,
  merge,
  type Observable,
  switchMap,
  takeUntil,
  tap,
  timer,
} from 'rxjs';
import { hasStayed, isGivenAfter, isSameText, isUndone } from '../engine/answer-merge';
import { mergeAnswers } from '../engine/answers';
import { readHistory } from '../engine/audit-entry';
import type { FormAndInstance, FormInstance } from '../engine/form';
import { FormGoneError } from '../engine/form-gone';
import { describeOthers, type ReplacedAnswer, type WorkOfOthers } from '../engine/form-merge';
import { FormService } from '../engine/form-service';
import { FormsBeingSaved } from '../engine/forms-being-saved';
import { isSameInstance } from '../engine/instance-identity';
import { findMove, findOverwrittenRepeats, leftBehind, moveAnswers } from '../engine/others-repeats';
import { rowKeyOfAnswer } from '../engine/question-rows';
import { asRecordOf, isCopyOf } from '../engine/registers';
import { SharedForms } from '../engine/shared-forms';
import { isHazardBoard } from '../../work/hazard';
import { AppActions } from '../../store/app-actions';
import type { AppState } from '../../store/app-state';
import { AppStore, type Epic } from '../../store/app-store';
import { workWhileSignedIn } from '../../store/while-signed-in';
import { Logger, LogLevel } from '../../services/logger';
import { OfflineServiceProvider } from '../../services/offline-service';
import { isSame } from '../../services/same-list';
import { OfflineUpload, type SentForm } from './offline-upload';

const SECOND = 1000;
/** Uploads wait meanwhile. */
const RECORD_LIMIT = 20 * SECOND;
const ATTEMPTS = 3;

/**
 * A team that comes back into coverage sends its forms together: each phone reads the same record, and the last save
 * undoes the others. So each phone looks again, a while later, whether what it has sent is still there. Those who work in
 * one register undo each other's entries with a network, too.
 */
@Injectable({ providedIn: 'root' })
export class SecondLook {
  private readonly appActions = inject(AppActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly formService = inject(FormService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly offlineUpload = inject(OfflineUpload);
  private readonly sharedForms = inject(SharedForms);
  private readonly store = inject(AppStore);

  /** What has gone up lately. Each save of a register's copy brings all that the former one brought, and takes its place. */
  private sent: readonly SentForm[] = [];

  readonly lookAgain: Epic = () =>
    merge(this.offlineUpload.sent$, this.leftByFormerRun()).pipe(
      tap(form => void this.follow(form)),
      ignoreElements(),
    );

  /** Whoever has signed a register puts the phone away, and the app may be closed before the look. */
  private leftByFormerRun(): Observable<SentForm> {
    return this.store
      .select(({ organisationState }) => !!organisationState)
      .pipe(
        first(Boolean),
        switchMap(() => this.offlineService.getSentRegisters()),
        switchMap(forms => forms ?? []),
        filter(({ instance }) => !this.sent.some(form => isSameInstance(form.instance, instance))),
      );
  }

  /** The newest register for whoever opens it again, with what a colleague has just undone of theirs. */
  withOwn(register: FormInstance): FormInstance {
    const own = this.sent.filter(({ instance }) => isCopyOf(instance, register));
    return own.reduce(
      (newest, form) => ({ ...newest, answers: this.lay(form, asRecordOf(form.instance, newest)).answers }),
      register,
    );
  }

  private async follow(form: SentForm): Promise<void> {
    const { isRegisterCopy, localId } = form.instance;
    const isFormer = ({ instance }: SentForm) => !!isRegisterCopy && instance.localId === localId;
    this.keep([...this.sent.filter(other => !isFormer(other)), form]);
    try {
      await workWhileSignedIn(this.store, async signal => {
        for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
          await this.pause(form, signal);
          // what is read while a long upload goes up would be old by the end of it
          const look = this.offlineUpload.turns.take(async () => this.sent.includes(form) && this.look(form, signal));
          const isWorthAnother = await look.catch(error => {
            if (signal.aborted || error instanceof FormGoneError) throw error;
            return true;
          });
          if (!isWorthAnother) return;
        }
      });
    } catch (error) {
      // also of a form that is gone, or whose user has left
      Logger.log(LogLevel.WARN, 'second-look', 'follow', 'the form stays as it went up', error);
    } finally {
      // the next save may have taken its place
      if (this.sent.includes(form)) this.keep(this.sent.filter(other => other !== form));
    }
  }

  private keep(sent: readonly SentForm[]): void {
    this.sent = sent;
    void this.offlineService.saveSentRegisters(sent.filter(({ instance }) => instance.isRegisterCopy));
  }

  /** 10 to 30 seconds, and until nobody has the form open. */
  private async pause(sent: SentForm, signal: AbortSignal): Promise<void> {
    const end$ = fromEvent(signal, 'abort');
    await firstValueFrom(timer((10 + Math.random() * 20) * SECOND).pipe(takeUntil(end$)));
    const isAtRest = ({ formState, networkStatus, offlineState }: AppState) =>
      // a page that stays open all day would hold on to each of its saves
      !this.sent.includes(sent) ||
      (networkStatus &&
        ![formState.selectedFormAndInstance, ...offlineState].some(form => form && isSameForm(form, sent)));
    await firstValueFrom(this.store.select(isAtRest).pipe(filter(Boolean), takeUntil(end$)));
  }

  /** Whether it is worth another look. */
  private async look(form: SentForm, signal: AbortSignal): Promise<boolean> {
    // the next save is under way, and may fail
    if (this.formsBeingSaved.find(form.instance)) return true;
    const whenRead = Date.now();
    const record = await this.sharedForms.read(form.instance, form.definition, signal, RECORD_LIMIT);
    const missing = record && missingIn(record, this.lay(form, record));
    if (missing) {
      await this.offlineUpload.sendAgain(missing, record, signal);
      // the next look follows this one: what it has brought of others was not removed here
      form.instance = { ...form.instance, answers: missing.answers };
      form.left = undefined;
      form.whenArrived = whenRead;
    }
    // colleagues may have finished it
    else if (record && !form.instance.isRegisterCopy && !isHazardBoard(form.instance, this.store.getState())) {
      this.formService.listNews(record);
    }
    return !!missing;
  }

  /** What was sent, laid once more over what the server has. */
  private lay(form: SentForm, record: FormInstance): FormInstance {
    const { definition, instance: sent, whenArrived } = form;
    const isBoard = isHazardBoard(sent, this.store.getState());
    if (isBoard || !definition) {
      form.instance = this.sharedForms.place(withoutChanged(form, record, isBoard), record, definition).instance;
      const { actionRequired, isComplete } = record;
      return { ...this.sharedForms.merge(form.instance, record, definition).instance, actionRequired, isComplete };
    }
    const answers = sent.answers ?? [];
    const moved = findOverwrittenRepeats(definition, sent, record.answers ?? [], whenArrived);
    form.instance = { ...sent, answers: moveAnswers(answers, moved) };
    form.left = [...(form.left ?? []), ...answers.filter(answer => findMove(answer, moved))];
    const left = withoutChanged(form, record);
    const { instance, others } = this.sharedForms.merge(left, record, definition);
    form.instance = { ...form.instance, saveHistory: instance.saveHistory };
    if (others) this.tell(form, others);
    return {
      ...instance,
      // a colleague may have finished the form meanwhile
      isComplete: record.isComplete || (left.isComplete && instance.isComplete),
      answers: mergeAnswers(instance.answers ?? [], leftBehind(form.left, record.answers ?? [])),
    };
  }

  /** Of each answer once, and of none that the user has given themselves since. */
  private tell(form: SentForm, { replaced }: WorkOfOthers): void {
    const told = new Set(form.others?.replaced.map(({ mine }) => rowKeyOfAnswer(mine)));
    const isOwn = ({ mine, theirs }: ReplacedAnswer) =>
      !!mine.lastModifiedByStaffId && mine.lastModifiedByStaffId === theirs.lastModifiedByStaffId;
    const news = replaced.filter(answer => !told.has(rowKeyOfAnswer(answer.mine)) && !isOwn(answer));
    if (!news.length) return;
    form.others = { replaced: [...(form.others?.replaced ?? []), ...news], hasOpenedQuestions: false };
    const { equipmentState, staffState } = this.store.getState();
    const text = describeOthers({ replaced: news, hasOpenedQuestions: false }, form.definition?.questions ?? [], {
      equipment: equipmentState.equipment,
      staff: staffState.staffList,
    });
    this.appActions.showAlertMessage(`${form.instance.formName}: ${text}`, 'News of your forms');
  }
}

/** Each visit to a register fills in another copy of it. */
const isSameForm = (form: FormInstance | FormAndInstance, { instance }: SentForm) =>
  isSameInstance(form, instance) || isCopyOf(form, instance);

/**
 * What was sent, without what others have changed knowing it: answers that they gave after ours had arrived, and the
 * form's note, where the history of their saves goes on from ours.
 */
function withoutChanged({ instance, whenArrived }: SentForm, record: FormInstance, isBoard = false): FormInstance {
  const held = new Map(record.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  const answers = instance.answers?.filter(mine => {
    const theirs = held.get(rowKeyOfAnswer(mine));
    // a colleague's hazard may have taken the place of ours
    const isOthers = isBoard && theirs?.createdByStaffId !== mine.createdByStaffId;
    // the clock of whoever gave the former answer may be ahead
    return isOthers || !isGivenAfter(whenArrived, theirs) || isUndone(mine, theirs!);
  });
  const ours = readHistory(instance);
  // a copy of a register keeps its own note
  const isKnown = !instance.isRegisterCopy && isSame(readHistory(record).slice(0, ours.length), ours);
  const { actionRequired, isComplete } = record;
  return { ...instance, answers, ...(isKnown && { actionRequired, isComplete, notesBefore: undefined }) };
}

/** What is to go up again; nothing where the server has it all. */
function missingIn(record: FormInstance, instance: FormInstance): FormInstance | undefined {
  const held = new Map(record.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  const answers = (instance.answers ?? []).filter(answer => !hasStayed(answer, held.get(rowKeyOfAnswer(answer))));
  // a copy of a register is as complete as it was signed, whatever the newest one is
  const isAsComplete = !!instance.isRegisterCopy || !instance.isComplete === !record.isComplete;
  if (!answers.length && isAsComplete && isSameText(instance.actionRequired, record.actionRequired)) return undefined;
  return {
    ...instance,
    createBulletin: false,
    answers: (instance.isRegisterCopy ? instance.answers : answers)?.map(answer => ({
      ...answer,
      createBulletin: false,
    })),
  };
}

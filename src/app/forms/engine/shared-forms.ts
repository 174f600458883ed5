import { inject, Injectable } from '@angular/core';
import { map, type Observable, timeout } from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { replyUnless } from '../../store/while-signed-in';
import type { Form, FormInstance } from './form';
import { calculateAnsweredQuestions, calculateMandatoryQuestions } from './form-and-instance';
import { isEquipmentCategoryQuestion } from './form-logic';
import { type Count, mergeForm, type MergedForm } from './form-merge';
import { type DeletedInstance, FormService, isDeleted } from './form-service';
import { findInstance, isSameInstance } from './instance-identity';
import { findMovedRepeats, type MovedRepeat } from './others-repeats';
import { buildQuestionList, type QuestionListSources } from './question-list';

/** So long somebody waits for what others did to their form, in milliseconds. */
const PATIENCE = 3000;
const AGE_LIMIT = 3000;
/** A server may not keep the milliseconds of a moment. */
const SECOND = 1000;

interface Reading {
  id: number;
  record: FormInstance | null;
  when: number;
  duration: number;
  /** Something was sent since, and no reply has told what the server made of it. */
  isOutdated?: boolean;
}

/**
 * Forms that others fill in as well, each on their own device. What the server has of one is read right before it is
 * saved; null where the server does not tell, or has deleted the form, which is then saved as it is.
 */
@Injectable({ providedIn: 'root' })
export class SharedForms {
  private readonly formService = inject(FormService);
  private readonly store = inject(AppStore);

  /** Of the form that was read last: people fill in one at a time. */
  private latest?: Reading;

  async read(instance: FormInstance, signal: AbortSignal, limit = PATIENCE): Promise<FormInstance | null> {
    const when = Date.now();
    let record: FormInstance | null = null;
    try {
      const reply = await replyUnless(signal, this.load(instance, limit).pipe(timeout(limit)));
      // one without its answers tells nothing about them
      if (reply && !isDeleted(reply) && reply.answers) record = reply;
    } catch (error) {
      signal.throwIfAborted();
      Logger.log(LogLevel.WARN, 'shared-forms', 'read', error);
    }
    const id = record?.formInstanceId ?? instance.formInstanceId;
    if (id) this.latest = { id, record, when, duration: Date.now() - when };
    return record;
  }

  /** For the save of a single answer, which costs little: not each time. */
  async readNowAndThen(instance: FormInstance, signal: AbortSignal): Promise<FormInstance | null> {
    const { latest } = this;
    const isRecent =
      !!latest &&
      !latest.isOutdated &&
      latest.id === instance.formInstanceId &&
      Date.now() - latest.when <= Math.max(AGE_LIMIT, 10 * latest.duration);
    return isRecent ? latest.record : this.read(instance, signal);
  }

  /** A save has changed the record; what others did meanwhile is as old as before. */
  update(record: FormInstance): void {
    if (this.latest?.id === record.formInstanceId) this.latest = { ...this.latest!, record, isOutdated: false };
  }

  /** What is to be sent: what was done here, laid over what the server has. */
  merge(instance: FormInstance, record: FormInstance | null, form: Form | null | undefined): MergedForm {
    if (record && this.latest) this.latest = { ...this.latest, isOutdated: true };
    if (!record || !this.isShared(instance, form)) return { instance };
    const { equipmentState, staffState } = this.store.getState();
    const { equipment, equipmentSequences } = equipmentState;
    const isComplete = form
      ? countWith(form, { equipment, equipmentSequences, staff: staffState.staffList })
      : undefined;
    return mergeForm(instance, record, isComplete);
  }

  /** Of the form with all its answers; a page may show a repeat more, which is still empty. */
  findMovedRepeats(instance: FormInstance, record: FormInstance, form: Form): MovedRepeat[] {
    const { selectedFormAndInstance: shown } = this.store.getState().formState;
    const rows = shown && isSameInstance(shown, instance) ? shown.questionsAndAnswers : [];
    return findMovedRepeats(form, instance.answers ?? [], record.answers ?? [], rows);
  }

  /** A quiz is one person's, a pinned form is sent with all its answers, and a hazard board holds no questions. */
  isShared({ initialFormId, pinnedInstance }: FormInstance, form: Form | null | undefined): boolean {
    const { globalConstant } = this.store.getState();
    return (
      !pinnedInstance &&
      form?.formPurpose !== 'Quiz' &&
      (initialFormId ?? 0) !== globalConstant?.hazardBoardInitialFormId
    );
  }

  /** A form whose first reply was lost is found by its moment: its id has not come back either. */
  private load(instance: FormInstance, limit: number): Observable<FormInstance | DeletedInstance | null> {
    const { answerDate, formId, formInstanceId, organisationId } = instance;
    if (formInstanceId) return this.formService.loadFormInstanceDetail(formInstanceId, limit);
    const periodStart = String(Number(answerDate) - SECOND);
    const periodEnd = String(Number(answerDate) + SECOND);
    return this.formService
      .loadFormInstanceList({ organisationId: organisationId!, periodStart, periodEnd, formId })
      .pipe(map(loaded => findInstance(loaded, instance) ?? null));
  }
}

/** The same count as on the form page. */
const countWith =
  (form: Form, sources: QuestionListSources): Count =>
  answers => {
    const readings = form.questions.filter(({ answerType }) => isEquipmentCategoryQuestion(answerType));
    const needsSequences = readings.some(
      ({ advancedSettings }) => advancedSettings === Configuration.EQUIPMENT_CATEGORY_SEQUENCE_SETTING,
    );
    if ((readings.length && !sources.equipment) || (needsSequences && !sources.equipmentSequences)) return undefined;
    const rows = buildQuestionList(form, answers, sources);
    return calculateAnsweredQuestions(rows) >= calculateMandatoryQuestions(rows);
  };

import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { replyUnless } from '../../store/while-signed-in';
import { type HazardBoard, isHazardBoard, placeHazards, withoutHazardMarks } from '../../work/hazard';
import { HazardService } from '../../work/hazard-service';
import { SignedForms } from '../../workflow/signed-forms';
import { withOthersFiles } from './answer-merge';
import type { Form, FormAndInstance, FormInstance } from './form';
import { calculateAnsweredQuestions, calculateMandatoryQuestions } from './form-and-instance';
import { isEquipmentCategoryQuestion } from './form-logic';
import { FormGoneError, FormLockedError, holdsAll } from './form-gone';
import { type Count, mergeForm, type MergedForm } from './form-merge';
import { type DeletedInstance, FormService, isDeleted } from './form-service';
import { FormsBeingSaved } from './forms-being-saved';
import { freeLocalId, isSameInstance } from './instance-identity';
import { findMovedRepeats, moveUnsaved, type MovedRepeat } from './others-repeats';
import { asRecordOf, withAllAnswers, withUndone } from './registers';
import { SameWork } from './same-work';
import { buildQuestionList, type QuestionListSources, withLeftOut } from './question-list';

/** Somebody who leaves a site does not wait for what others did to the record of their visit. */
const VISIT_LIMIT = 3000;

/** The server has not said what it has of a form. */
export class NoNewsError extends Error {}

/** A form as it finds its place beside what the server has of it. */
export interface PlacedForm {
  instance: FormInstance;
  moved: MovedRepeat[];
}

/** Forms that others fill in as well, each on their own device. None is saved before the server has said what it has. */
@Injectable({ providedIn: 'root' })
export class SharedForms {
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly formService = inject(FormService);
  private readonly hazardService = inject(HazardService);
  private readonly sameWork = inject(SameWork);
  private readonly signedForms = inject(SignedForms);
  private readonly store = inject(AppStore);

  /** Fails where no answer comes: what is sent blind undoes what others did. */
  async read(
    instance: FormInstance,
    form: Form | null | undefined,
    signal: AbortSignal,
    limit: number,
  ): Promise<FormInstance | null> {
    const isVisit = instance.formId === this.store.getState().formState.checkInCheckOutForm?.formId;
    try {
      const reply = await replyUnless(signal, this.load(instance, isVisit ? VISIT_LIMIT : limit));
      if (reply === null) throw new NoNewsError('The server has not said what it has of the form');
      if (reply && isDeleted(reply)) throw new FormGoneError(instance);
      if (reply && (await this.signedForms.isClosed(reply, signal, limit))) throw this.lock(instance, reply);
      return reply ?? null;
    } catch (error) {
      signal.throwIfAborted();
      if (error instanceof FormGoneError || (!isVisit && this.isShared(instance, form))) throw error;
      Logger.log(LogLevel.WARN, 'shared-forms', 'read', 'the form goes out as it is', error);
      return null;
    }
  }

  /** The lists learn how it stands: what was done here stays beside it. */
  private lock(instance: FormInstance, record: FormInstance): FormLockedError {
    const { formState, offlineState, userState } = this.store.getState();
    this.formService.announceLoaded(record);
    const isSent = holdsAll(record, instance, userState.user?.userId);
    return new FormLockedError(instance, record, isSent, freeLocalId(formState.formInstances, offlineState));
  }

  /** What is to be sent: what was done here, laid over what the server has. */
  merge(instance: FormInstance, record: FormInstance | null, form: Form | null | undefined): MergedForm {
    if (this.isHazardBoard(instance)) return { instance: withoutHazardMarks(instance) };
    if (!record || !this.isShared(instance, form)) return { instance };
    const { equipmentState, staffState } = this.store.getState();
    const { equipment, equipmentSequences } = equipmentState;
    if (instance.isRegisterCopy) {
      const { instance: changed, others } = mergeForm(withUndone(instance, record), record, form?.questions);
      return { instance: withAllAnswers(changed, record), others };
    }
    const isComplete = form
      ? countWith(form, { equipment, equipmentSequences, staff: staffState.staffList }, instance.leftOut)
      : undefined;
    return mergeForm(instance, record, form?.questions, isComplete);
  }

  /**
   * Lays nothing over the work of others yet, but makes room for it: the form gets their files, and its new repeats take
   * numbers that are free on the server. The save of an open form may bring only its new answers.
   */
  place(
    instance: FormInstance,
    record: FormInstance | null,
    form: Form | null | undefined,
    open?: FormAndInstance,
  ): PlacedForm {
    if (record && this.isHazardBoard(instance))
      return { instance: placeHazards(instance, record as HazardBoard), moved: [] };
    if (!record) return { instance: this.sameWork.detach(instance), moved: [] };
    if (!this.isShared(instance, form)) return { instance, moved: [] };
    const answers = instance.answers ?? [];
    const theirs = record.answers ?? [];
    const allAnswers = open?.questionsAndAnswers.flatMap(({ answer }) => answer ?? []) ?? answers;
    const { selectedFormAndInstance: shown } = this.store.getState().formState;
    const page = shown && isSameInstance(shown, instance) ? shown : (this.formsBeingSaved.find(instance) ?? open);
    // it may have got more repeats since this was to be saved, also where it has closed
    const origin = { rows: page?.questionsAndAnswers, isRegisterCopy: instance.isRegisterCopy };
    const moved = form ? findMovedRepeats(form, allAnswers, theirs, origin) : [];
    const placed = withOthersFiles(moveUnsaved(answers, allAnswers, theirs, moved), theirs);
    const isAsBefore = placed.every((answer, index) => answer === answers[index]);
    const joined = this.sameWork.join(instance, record);
    return { instance: isAsBefore ? joined : { ...joined, answers: placed }, moved };
  }

  /** A quiz is one person's, and an older state of a register is history. */
  isShared({ isRegisterCopy, pinnedInstance }: FormInstance, form: Form | null | undefined): boolean {
    return (!pinnedInstance || !!isRegisterCopy) && form?.formPurpose !== 'Quiz';
  }

  /** Whether the server may have something of the form, also before its first save. */
  mayHaveRecord = (instance: FormInstance): boolean =>
    !!instance.formInstanceId || !!instance.isRegisterCopy || this.sameWork.isMaybeBegun(instance);

  private isHazardBoard(instance: FormInstance): instance is HazardBoard {
    return isHazardBoard(instance, this.store.getState());
  }

  /**
   * Null while there is no news, undefined for a form that is not there yet. One whose first reply was lost is found by
   * its moment: its id has not come back either.
   */
  private load(instance: FormInstance, limit: number): Observable<FormInstance | DeletedInstance | null | undefined> {
    if (instance.isRegisterCopy) {
      return this.formService
        .loadNewestRegister(instance, limit)
        .pipe(map(newest => newest && (newest.formId === instance.formId ? asRecordOf(instance, newest) : undefined)));
    }
    if (this.isHazardBoard(instance)) return this.hazardService.askForBoard(instance.siteId ?? 0, limit);
    if (instance.formInstanceId) return this.formService.loadFormInstanceDetail(instance.formInstanceId, limit);
    return this.sameWork.load(instance, limit);
  }
}

/** The same count as on the form page. */
const countWith =
  (form: Form, sources: QuestionListSources, leftOut: FormInstance['leftOut']): Count =>
  answers => {
    const readings = form.questions.filter(({ answerType }) => isEquipmentCategoryQuestion(answerType));
    const needsSequences = readings.some(
      ({ advancedSettings }) => advancedSettings === Configuration.EQUIPMENT_CATEGORY_SEQUENCE_SETTING,
    );
    if ((readings.length && !sources.equipment) || (needsSequences && !sources.equipmentSequences)) return undefined;
    const rows = withLeftOut(buildQuestionList(form, answers, sources), leftOut);
    return calculateAnsweredQuestions(rows) >= calculateMandatoryQuestions(rows);
  };

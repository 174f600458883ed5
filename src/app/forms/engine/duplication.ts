import { inject, Injectable } from '@angular/core';
import { PopUpService } from '../../services/pop-up-service';
import type { Site } from '../../sites/site';
import { AppStore } from '../../store/app-store';
import { parseProbeReading, savedTemperatures } from '../answers/probe-readings';
import { crossedThresholds } from '../answers/thresholds';
import { answerTypeOf } from './answer-types';
import { createAuditEntry, withAuditEntry } from './audit-entry';
import type { Answer, AnswerAttachment, Form, FormInstance, Question } from './form';
import { isDateOrTimeQuestion, reasonIsRequiredForGivenAnswer } from './form-logic';
import { FormOpening, type InstanceLink } from './form-opening';
import { FormService } from './form-service';
import { freeLocalId } from './instance-identity';
import { buildQuestionList, type QuestionListSources } from './question-list';

/** Starts a new form from one that was filled in before. */
@Injectable({ providedIn: 'root' })
export class DuplicationService {
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  duplicateFormInstance(
    source: FormInstance,
    mergeIntoNewVersion: boolean,
    site: Site | null = null,
    link: InstanceLink | null = null,
  ): void {
    void this.popUpService.showLoading('Creating new form...', 10_000, 1500);
    const { deviceDetails, formState, networkConnectionType, offlineState } = this.store.getState();
    const answerDate = this.formService.getAnswerDate();
    const localId = freeLocalId(formState.formInstances, offlineState);
    const copy = withAuditEntry(duplicateFormInstance(source, answerDate, localId, site, link), {
      ...createAuditEntry(null, deviceDetails, networkConnectionType, false),
      previousFormInstanceId: source.formInstanceId ?? null,
      selectedSiteId: site?.siteId ?? null,
      selectedSiteName: site?.name ?? null,
    });
    void this.formOpening.open(
      { formId: copy.formId },
      {
        pinnedFormInstance: copy,
        openingAndDuplicating: true,
        tryToMergeOldAnswersIntoNewForm: mergeIntoNewVersion,
        // also from the form's own page
        navigation: { state: { isFromDuplication: true }, onSameUrlNavigation: 'reload' },
      },
    );
  }
}

/** What can be repeated of an instance: no signatures, readings, automatic times, tasks, nor who answered. */
export function duplicateFormInstance(
  source: FormInstance,
  answerDate: string,
  localId: number,
  site: Site | null = null,
  link: InstanceLink | null = null,
): FormInstance {
  const { formId, initialFormId, formCategory, formName, organisationId, isAdHoc } = source;
  return {
    formId,
    initialFormId,
    formCategory,
    formName,
    organisationId,
    isAdHoc,
    localId,
    answerDate,
    siteId: site?.siteId,
    siteName: site?.name,
    answers: (source.answers ?? []).filter(shouldKeepAnswer).map(answer => duplicateAnswer(answer, localId)),
    isFirstSaving: true,
    blueNoteDirty: false,
    pinnedInstance: false,
    parentTypeId: link?.parentTypeId || source.parentTypeId,
    parentId: link?.parentId || source.parentId,
  };
}

function shouldKeepAnswer(answer: Answer | null): boolean {
  const type = answer?.answerTypeIdentifier;
  return !!answer && answerTypeOf(type).isCopied && !(isDateOrTimeQuestion(type) && answer.useSystemTime);
}

function duplicateAnswer(answer: Answer, localId: number): Answer {
  const { questionId, answerTypeIdentifier, answerTypeId, isMandatory, repeatId, displayValue } = answer;
  const { unitSymbol, unitName, answerNumeric, answerText, useSystemTime } = answer;
  return {
    questionId,
    answerTypeIdentifier,
    answerTypeId,
    isMandatory,
    repeatId,
    displayValue,
    unitSymbol,
    unitName,
    answerNumeric,
    answerText,
    useSystemTime,
    notes: answer.notes,
    duplicatedAttachmentsToSave: answer.attachments?.map(file => duplicateAttachment(file, answer, localId)),
    forceRequireUserSignOff: true,
    isDirty: true,
  };
}

/**
 * The copy with what its form shows: whoever signs it answers for nothing that stands in a closed section. Notes stay
 * where the answer needs one.
 */
export const withShownAnswers = (copy: FormInstance, form: Form, sources: QuestionListSources): FormInstance => ({
  ...copy,
  answers: buildQuestionList(form, copy.answers, sources).flatMap(({ answer, shouldHide, ...question }) =>
    !answer || shouldHide ? [] : { ...answer, notes: needsExplanation(answer, question) ? answer.notes : null },
  ),
});

const needsExplanation = (answer: Answer, question: Question) =>
  reasonIsRequiredForGivenAnswer(answer) || crossedThresholds(readingsOf(answer), question).length > 0;

function readingsOf({ answerNumeric, answerText, answerTypeIdentifier }: Answer): number[] {
  if (answerTypeOf(answerTypeIdentifier).holds === 'temperatures') {
    return savedTemperatures(parseProbeReading(answerText)).map(({ temperature }) => temperature);
  }
  return typeof answerNumeric === 'number' ? [answerNumeric] : [];
}

/** A file that the server has is not sent again, only recorded for the copy. */
function duplicateAttachment(
  file: AnswerAttachment,
  { questionId, repeatId }: Answer,
  formInstanceId: number,
): AnswerAttachment {
  const { fileName, mimeType, name, sourceType } = file;
  const isOnServer = !!file.attachmentId || !!file.isFromDuplicateButNotUploaded;
  return {
    ...(isOnServer ? { fileName, mimeType, name, sourceType } : file),
    isFromDuplicateButNotUploaded: isOnServer,
    formInstanceId,
    questionId,
    parentId: questionId,
    repeatId,
    isEquipment: false,
  };
}

/** The instance with its answers under the questions of another version; those that are not asked there are left out. */
export function mergeOldAnswersIntoNewFormInstance(oldForm: Form, newForm: Form, instance: FormInstance): FormInstance {
  const oldQuestions = new Map(oldForm.questions.map(question => [question.questionId, question]));
  const newQuestions = new Map(newForm.questions.map(question => [question.absoluteId, question]));
  return {
    ...instance,
    answers: instance.answers?.flatMap(answer => {
      const old = oldQuestions.get(answer.questionId);
      const question = old?.absoluteId ? newQuestions.get(old.absoluteId) : undefined;
      if (!question || question.answerType !== old?.answerType) return [];
      const { questionId } = question;
      return {
        ...answer,
        questionId,
        duplicatedAttachmentsToSave: answer.duplicatedAttachmentsToSave?.map(file => ({
          ...file,
          questionId,
          parentId: questionId,
        })),
      };
    }),
  };
}

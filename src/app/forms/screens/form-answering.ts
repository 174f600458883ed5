import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { pairwise } from 'rxjs';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { TaskEditors } from '../../tasks/task-editors';
import { Configuration } from '../../store/configuration';
import { findBy } from '../../store/find-by';
import type { Equipment } from '../../equipment/equipment';
import type { Resource } from '../../library/resource';
import { AnswerPopup } from '../answers/answer-popup';
import { EditNote } from '../answers/edit-note';
import { withoutRemoved } from '../engine/answer-files';
import { hasSameValue } from '../engine/answer-merge';
import { type AnswerEditResult, fieldDataOf, fillAnswer, withoutKeptParts } from '../engine/fill-answer';
import type { Answer, FormAndInstance, QuestionAndAnswer } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { createNewAnswer } from '../engine/form-logic';
import { findRow, rowKey } from '../engine/question-rows';
import { activityTypeOfSection } from '../engine/section-activity';
import type { InlineAnswerChange } from '../inline/inline-answer-change';

/** What else somebody may need before they leave the form: notes, photos and their PIN. */
const fetchRest = () =>
  Promise.allSettled([
    import('../answers/note-input.component'),
    import('../../people/pin-entry.component'),
    import('../../services/camera-util'),
    import('../../ui/file-drop.component'),
    import('../../ui/image-viewer.component'),
    import('../../ui/photo-edit-page.component'),
  ]);

const ATTACHMENT_WARNING_LIMIT = 60;
/** Whoever taps sooner has not read yet what has just changed under their finger. */
const READING_TIME = 2000;

const findResource = findBy<Resource, 'resourceId'>('resourceId');

/** Takes the answers that somebody gives on one form page, on cards and in popups, and saves them. */
@Injectable()
export class FormAnswering {
  private readonly answerPopup = inject(AnswerPopup);
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly editNote = inject(EditNote);
  private readonly store = inject(AppStore);
  private readonly taskEditors = inject(TaskEditors);

  /** The row that was touched last. */
  readonly activeKey = signal('');
  private hasWarnedOfAttachments = false;
  /** What rows showed before the news of others. */
  private readonly replaced = new Map<string, { answer: Answer | null; when: number }>();

  constructor() {
    // once the form has come to rest
    const timer = setTimeout(() => void this.prepareEditors(), 2000);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
    this.store
      .select(state => state.formState.selectedFormAndInstance)
      .pipe(pairwise(), takeUntilDestroyed())
      .subscribe(([former, open]) => this.noteReplaced(former, open));
  }

  private async prepareEditors(): Promise<void> {
    await this.answerPopup.prepare(this.open()?.questionsAndAnswers ?? []);
    await this.taskEditors.prepare();
    await fetchRest();
  }

  activate(row: QuestionAndAnswer): void {
    this.activeKey.set(rowKey(row));
  }

  /** A card has announced a change; it may ask for the popup instead, to give a reason. */
  async applyChange({ question, updateData: { data } }: InlineAnswerChange): Promise<void> {
    if (this.isReadOnly()) return;
    if (data.openInModal) return this.editAnswer(question, data.value);
    this.fill(question, data, this.seenBefore(question));
  }

  /** Opens the editor of a question, with a choice made on its card that is not saved yet. */
  async editAnswer(row: QuestionAndAnswer, choice?: AnswerEditResult['value']): Promise<void> {
    const resourceFolder = this.folderOf(row);
    // the card opens a single resource itself
    if (row.answerType === Configuration.SELECTED_RESOURCE_ANSWER_TYPE && !resourceFolder) return;
    const open = this.open();
    if (!open) return;
    this.activate(row);
    const { answer } = row;
    // a choice was made on the card
    const seen = choice === undefined ? undefined : this.seenBefore(row);
    const result = await this.answerPopup.edit(
      {
        fieldData: choice ?? fieldDataOf(answer, row),
        questionDetail: row.equipment ? questionAbout(row.equipment, row) : row,
        unitSymbol: answer?.unitSymbol,
        notes: answer?.notes,
        history: answer?.history,
        attachments: answer ? filesOf(answer) : [],
        bulletins: answer?.bulletins,
        hasUnsavedBulletin: !!answer?.createBulletin,
        readOnly: this.isReadOnly(),
        initialFormId: open.form.initialFormId,
        formTypeId: open.form.formTypeId,
        disablePicture: open.form.formPurpose === 'Quiz',
        isSavedOffline: !!open.isSavedOffline,
        answerDate: open.answerDate,
        resourceFolder,
        previousActivityTypeId: activityTypeOfSection(
          open.questionsAndAnswers,
          row,
          this.store.getState().resourceState.resourceList,
        ),
        parentTypeId: open.parentTypeId,
        parentId: open.parentId,
        ...(row.answerType === Configuration.CONDITIONAL_SECTION_HEADER && {
          overwriteAnswerType: row.conditionalAnswerType || Configuration.CHECK_BOX_ANSWER_TYPE,
        }),
      },
      { backdropDismiss: false },
    );
    if (result) this.fill(row, result, seen);
  }

  /** The note on the form as a whole, and an action to go with it. */
  async editFormNote(): Promise<void> {
    const open = this.open();
    if (!open) return;
    const edit = await this.editNote.edit(open.actionRequired, open.form.formTypeId, {
      showAddActionButton: true,
      hasUnsavedBulletin: !!open.createBulletin,
    });
    if (!edit) return;
    const { actionRequired: seen = null } = open;
    this.formActions.dynamicFormSaveFormLevelBulletinAndNote(edit.notes.trim(), edit.bulletinCreation, seen);
    // like an answer, it outlasts the end of the app
    this.formActions.saveDynamicForm(null);
  }

  /** The row is the one that the user had before them, however long that took. */
  private fill(row: QuestionAndAnswer, result: AnswerEditResult, seen: Answer | null = row.answer ?? null): void {
    const open = this.open();
    // it may have been saved, or answered again, since the editor was opened; an item may have left the list
    const current = open && (findRow(open.questionsAndAnswers, row) ?? (row.equipment && row));
    if (!current) return;
    const { equipmentState, staffState } = this.store.getState();
    const sources = { equipment: equipmentState.equipment, staff: staffState.staffList };
    const former = current.answer ?? createNewAnswer(current);
    const answer = fillAnswer(withoutKeptParts(result, row, current, sources), former, current, sources);
    if (answer === former || (!current.answer && isEmpty(answer))) return;
    this.saveAnswer(current, answer, seen);
  }

  saveAnswer(row: QuestionAndAnswer, answer: Answer, seen = this.seenBefore(row)): void {
    if (this.isReadOnly()) return;
    this.formActions.saveDynamicForm({ ...row, answer }, false, seen);
    if (row.answerType === Configuration.CONDITIONAL_SECTION_HEADER) this.formActions.toggleCSH(row);
    if (filesOf(answer).length) this.warnOfAttachments();
  }

  private noteReplaced(former: FormAndInstance | null, open: FormAndInstance | null): void {
    if (!former || !open || former.questionsAndAnswers === open.questionsAndAnswers) return;
    const rows = new Map(former.questionsAndAnswers.map(row => [rowKey(row), row]));
    for (const row of open.questionsAndAnswers) {
      const shown = rows.get(rowKey(row));
      if (!shown || shown === row || row.isDirty || hasSameValue(shown.answer ?? {}, row.answer ?? {})) continue;
      const before = this.seenBefore(shown);
      const answer = before === undefined ? (shown.answer ?? null) : before;
      this.replaced.set(rowKey(row), { answer, when: Date.now() });
    }
  }

  /** Undefined where the user has had time to read what the row shows. */
  private seenBefore(row: QuestionAndAnswer): Answer | null | undefined {
    const replaced = this.replaced.get(rowKey(row));
    return replaced && Date.now() - replaced.when < READING_TIME ? replaced.answer : undefined;
  }

  private open(): FormAndInstance | null {
    return this.store.getState().formState.selectedFormAndInstance;
  }

  /** A quiz that shows its correct answers. */
  private isReadOnly(): boolean {
    return !!this.open()?.showCorrectAnswers;
  }

  /** The designer of the form may let people choose from a folder. */
  private folderOf({ answerType, resourceId }: QuestionAndAnswer): Resource | undefined {
    if (answerType !== Configuration.SELECTED_RESOURCE_ANSWER_TYPE) return undefined;
    const resource = findResource(this.store.getState().resourceState.resourceList, resourceId ?? 0);
    return resource?.resourceTypeId === Configuration.FOLDER_RESOURCE_TYPE_ID ? resource : undefined;
  }

  private warnOfAttachments(): void {
    const count = countAttachments(this.open()?.questionsAndAnswers ?? []);
    if (this.hasWarnedOfAttachments || count <= ATTACHMENT_WARNING_LIMIT) return;
    this.hasWarnedOfAttachments = true;
    this.appActions.showAlertMessage(
      `You have added ${count} photos/attachments to this Form. This will make it very large if you plan to print or email the Form as a PDF file.\n\nIf you want to produce a PDF from this Form then we suggest that you do not add more photos.`,
      'Warning',
    );
  }
}

/** With the name and the limits of the item that is read. */
function questionAbout({ entityLimit, name }: Equipment, row: QuestionAndAnswer): QuestionAndAnswer {
  const limits = Object.entries(entityLimit ?? {}).filter(([, value]) => value !== null && value !== '');
  return {
    ...row,
    ...Object.fromEntries(limits),
    precision: row.precision ?? 1,
    questionText: `${name} - ${row.questionText}`,
  };
}

/** Also while their removal is being saved, those that were removed are gone. */
function filesOf(answer: Answer) {
  const { attachments, tempAttachments } = withoutRemoved(answer);
  return [...(attachments ?? []), ...(tempAttachments ?? [])];
}

/** Files of the whole form. */
export const countAttachments = (rows: readonly QuestionAndAnswer[]): number =>
  rows.reduce((count, { answer }) => count + (answer ? filesOf(answer).length : 0), 0);

export const hasTooManyAttachments = (count: number) => count > ATTACHMENT_WARNING_LIMIT;

/** Enter in an empty field answers no question. */
export const isEmpty = (answer: Answer) =>
  typeof answer.answerNumeric !== 'number' &&
  !answer.answerText &&
  !answer.signature &&
  !answer.notes &&
  !answer.createBulletin &&
  !filesOf(answer).length;

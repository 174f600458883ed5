import { inject, Injectable } from '@angular/core';
import { distinctUntilChanged, EMPTY, map, mergeMap, of } from 'rxjs';
import { isSame } from '../../services/same-list';
import { actionsOfType } from '../../store/actions-of-type';
import { AppStore, type Epic } from '../../store/app-store';
import { dayToAnswer } from './automatic-answers';
import type { QuestionAndAnswer } from './form';
import { FormActions } from './form-actions';
import { calculateAnsweredQuestions, calculateMandatoryQuestions } from './form-and-instance';
import { renewEquipmentRows } from './question-list';
import { withSectionsShown } from './question-rows';
import { deleteSection, repeatQuestion, repeatSection } from './repeats';

/** Repeats questions and sections of the open form, and opens and closes its conditional sections. */
@Injectable({ providedIn: 'root' })
export class QuestionListEpics {
  private readonly formActions = inject(FormActions);
  private readonly store = inject(AppStore);

  readonly repeatDynamicFormQuestion: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_QUESTION_REPEAT'),
      map(({ question }) => {
        const rows = repeatQuestion(this.rows(), question);
        return this.formActions.dynamicFormQuestionRepeated(rows, calculateMandatoryQuestions(rows));
      }),
    );

  readonly repeatDynamicFormSection: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_SECTION_REPEAT'),
      map(({ question, preventAutoTimeAnswers }) => {
        const state = this.store.getState();
        const { selectedFormAndInstance: open } = state.formState;
        const formCategory = open?.form.formCategory;
        const selectedDate = dayToAnswer(state, open);
        const rows = repeatSection(this.rows(), question, { selectedDate, preventAutoTimeAnswers, formCategory });
        return this.formActions.dynamicFormSectionRepeated(rows, calculateMandatoryQuestions(rows));
      }),
    );

  readonly deleteDynamicFormSection: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_SECTION_DELETE'),
      map(({ qAndAList, question }) => {
        const rows = deleteSection(qAndAList, question);
        const [mandatory, answered] = [calculateMandatoryQuestions(rows), calculateAnsweredQuestions(rows)];
        return this.formActions.dynamicFormSectionDeleted(rows, mandatory, answered);
      }),
    );

  readonly toggleCSH: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_CSH_TOGGLE'),
      map(() => {
        const rows = withSectionsShown(this.rows());
        return this.formActions.cshToggled(rows, calculateAnsweredQuestions(rows), calculateMandatoryQuestions(rows));
      }),
    );

  /** The list may arrive after the form that asks about it was opened. */
  readonly renewEquipmentRows: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_LIST_LOADED', 'EQUIPMENT_SEQUENCE_LIST_LOADED'),
      map(() => this.store.getState().equipmentState),
      // most openings of a form ask for what is there already
      distinctUntilChanged(
        (one, other) => one.equipment === other.equipment && one.equipmentSequences === other.equipmentSequences,
      ),
      mergeMap(({ equipment, equipmentSequences }) => {
        const { formState, staffState } = this.store.getState();
        const { selectedFormAndInstance: open } = formState;
        if (!open) return EMPTY;
        const rows = renewEquipmentRows(open, { equipment, equipmentSequences, staff: staffState.staffList });
        return isSame(rows, open.questionsAndAnswers) ? EMPTY : of(this.formActions.equipmentRowsRenewed(rows));
      }),
    );

  private rows(): QuestionAndAnswer[] {
    return this.store.getState().formState.selectedFormAndInstance?.questionsAndAnswers ?? [];
  }
}

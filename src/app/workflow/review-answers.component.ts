import { Component, computed, effect, inject, input, linkedSignal } from '@angular/core';
import { withoutWorkflows } from '../bulletins/bulletin-list';
import type { FormAndInstance } from '../forms/engine/form';
import { readOnlySpecificAnswerProcessing } from '../forms/engine/read-only-rows';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { type ReadOnlyRow, WorkflowReviewReadOnlyAnswerComponent } from './review-read-only-answer.component';

/** More than a screen shows. */
const FIRST_ROWS = 12;
/** Few enough to be drawn between two pictures of a page that scrolls. */
const MORE_ROWS = 5;

/** All that stands in an open form, for somebody who only reads it. */
@Component({
  selector: 'workflow-review-answers',
  imports: [WorkflowReviewReadOnlyAnswerComponent],
  template: `
    @for (row of drawn(); track $index) {
      <workflow-review-read-only-answer [questionAndAnswer]="row" />
    }
  `,
  styles: `
    :host {
      display: block;
      box-sizing: border-box;
      width: calc(100% - 32px);
      max-width: calc(var(--app-column) - 32px);
      margin: var(--app-gap) auto 24px;
      padding-block: 8px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
  `,
})
export class WorkflowReviewAnswersComponent {
  readonly formAndInstance = input.required<FormAndInstance>();

  private readonly staffList = inject(AppStore).selectSignal(state => state.staffState.staffList);
  private readonly rows = computed((): ReadOnlyRow[] => {
    const open = this.formAndInstance();
    const rows = readOnlySpecificAnswerProcessing(open.questionsAndAnswers, this.staffList());
    return [...rowOfForm(open), ...rows.filter(({ shouldHide }) => !shouldHide)];
  });
  private readonly count = linkedSignal({ source: this.formAndInstance, computation: () => FIRST_ROWS });
  protected readonly drawn = computed(() => this.rows().slice(0, this.count()));

  constructor() {
    // a long form is there at once, and whole before anybody has come to its end
    effect(onCleanup => {
      if (this.count() >= this.rows().length) return;
      const next = setTimeout(() => this.count.update(count => count + MORE_ROWS));
      onCleanup(() => clearTimeout(next));
    });
  }
}

/** The note and the tasks on the form as a whole, if there are any. */
function rowOfForm({ actionRequired: notes, bulletins }: FormAndInstance): ReadOnlyRow[] {
  const tasks = withoutWorkflows(bulletins);
  if (!notes && !tasks.length) return [];
  return [{ answerType: Configuration.FORM_ACTION_REQUIRED, answer: { notes, bulletins: tasks } }];
}

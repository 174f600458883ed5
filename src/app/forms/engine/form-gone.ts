import { isSameText, isThere } from './answer-merge';
import { newFiles } from './answer-files';
import type { FormInstance } from './form';
import { rowKeyOfAnswer } from './question-rows';
import { askingForMissing } from './requested-actions';

/** Somebody has deleted the form that is to be saved. */
export class FormGoneError extends Error {
  constructor({ formName }: FormInstance, whatHappened = 'has been deleted meanwhile') {
    super(`${formName ?? 'This form'} ${whatHappened}`);
  }

  /** Of a form that stays on a phone. */
  readonly advice = `${this.message}.\n\nWhat you have filled in is kept on this phone. You find it in Saved Forms.`;

  /** The form as it stays there. */
  leave(instance: FormInstance): FormInstance {
    return { ...instance, whenDeleted: Date.now() };
  }
}

/** Nobody may change the form that is to be saved any more. */
export class FormLockedError extends FormGoneError {
  /** As it stays on the server. */
  readonly record: FormInstance;
  /** Nothing that was done here is missing there. */
  readonly isSent: boolean;
  /** Free on this device. */
  private readonly localId: number;

  constructor(instance: FormInstance, record: FormInstance, isSent: boolean, localId: number) {
    super(instance, 'has been sent for approval or closed meanwhile');
    this.record = record;
    this.isSent = isSent;
    this.localId = localId;
  }

  /** A form of its own: the other one is still there to be read. */
  override leave(instance: FormInstance): FormInstance {
    const none = { formInstanceId: null, workflowContainerId: null, workflowName: null, workflowNumber: null };
    return { ...super.leave(instance), ...none, localId: this.localId };
  }
}

/** Whether nothing that was done here is missing in the server's record. */
export function holdsAll(record: FormInstance, mine: FormInstance, userId: number | undefined): boolean {
  const held = new Map(record.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  const { answers, actionRequired, createBulletin, notesBefore } = askingForMissing(mine, record, userId);
  return (
    !createBulletin &&
    (!notesBefore || isSameText(actionRequired, record.actionRequired)) &&
    !!answers?.every(answer => {
      // what is only signed here was there before
      const isChangedHere = !answer.isFromServer && !answer.standing;
      const isSent = !answer.createBulletin && !newFiles(answer).length;
      return !isChangedHere || (isSent && isThere(answer, held.get(rowKeyOfAnswer(answer))));
    })
  );
}

import { inject, Injectable } from '@angular/core';
import { map } from 'rxjs';
import type { Bulletin } from '../../bulletins/bulletin';
import { AppStore } from '../../store/app-store';
import { replyUnless } from '../../store/while-signed-in';
import type { Answer, FormInstance } from './form';
import { FormService } from './form-service';
import { findInstance } from './instance-identity';
import { rowKeyOfAnswer } from './question-rows';

const LIMIT_MS = 20_000;
/** A server may not keep the milliseconds of a moment. */
const SECOND = 1000;

/**
 * The server makes a corrective action each time that a form asks for it. A form that may have arrived before, though no
 * reply came back, asks only for those that the server's own record of it lacks.
 */
@Injectable({ providedIn: 'root' })
export class RequestedActions {
  private readonly formService = inject(FormService);
  private readonly store = inject(AppStore);

  /** The form as it is where the server does not tell: an action made twice is better than none. */
  async onlyMissing(instance: FormInstance, signal: AbortSignal): Promise<FormInstance> {
    const { answers, createBulletin } = instance;
    if (!createBulletin && !answers?.some(answer => answer.createBulletin)) return instance;
    const held = await replyUnless(signal, this.loadFromServer(instance));
    if (!held) return instance;
    const userId = this.store.getState().userState.user?.userId;
    const heldAnswers = new Map(held.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
    const ofForm = held.bulletins?.filter(bulletin => !bulletin?.answerId);
    return {
      ...unlessMade(instance, ofForm, userId),
      answers: answers?.map(answer => unlessMade(answer, heldAnswers.get(rowKeyOfAnswer(answer))?.bulletins, userId)),
    };
  }

  /** A form whose first reply was lost is found by its moment: its id has not come back either. */
  private loadFromServer(instance: FormInstance) {
    const { answerDate, formId, formInstanceId, organisationId } = instance;
    if (formInstanceId) return this.formService.loadFormInstanceDetail(formInstanceId, LIMIT_MS);
    const periodStart = String(Number(answerDate) - SECOND);
    const periodEnd = String(Number(answerDate) + SECOND);
    return this.formService
      .loadFormInstanceList({ organisationId: organisationId!, periodStart, periodEnd, formId })
      .pipe(map(loaded => findInstance(loaded, instance)));
  }
}

/** An action that was known before this one was asked for is another one, whatever it says. */
function unlessMade<Asking extends Answer | FormInstance>(
  asking: Asking,
  made: readonly Bulletin[] | null | undefined,
  userId: number | undefined,
): Asking {
  const isMade = made?.some(
    action =>
      action?.message === asking.bulletinMessage &&
      (action?.createdByUserId ?? userId) === userId &&
      !asking.bulletins?.some(known => known?.bulletinId === action?.bulletinId),
  );
  return isMade ? { ...asking, createBulletin: false } : asking;
}

import type { Bulletin } from '../../bulletins/bulletin';
import type { Answer, FormInstance } from './form';
import { rowKeyOfAnswer } from './question-rows';

export const asksForActions = ({ answers, createBulletin }: FormInstance) =>
  !!createBulletin || !!answers?.some(answer => answer.createBulletin);

/**
 * The server makes a corrective action each time that a form asks for it. A form that may have arrived before, though no
 * reply came back, asks only for those that the server's own record of it lacks. Where the server does not tell, it asks
 * for all: an action made twice is better than none.
 */
export function askingForMissing(
  instance: FormInstance,
  held: FormInstance | null,
  userId: number | undefined,
): FormInstance {
  if (!held || !asksForActions(instance)) return instance;
  const heldAnswers = new Map(held.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  const ofForm = held.bulletins?.filter(bulletin => !bulletin?.answerId);
  return {
    ...unlessMade(instance, ofForm, userId),
    answers: instance.answers?.map(answer =>
      unlessMade(answer, heldAnswers.get(rowKeyOfAnswer(answer))?.bulletins, userId),
    ),
  };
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

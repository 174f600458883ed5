import { expect, it } from 'vitest';
import type { Hazard } from './hazard';
import { hazardReducer } from './hazard-reducer';

const hazard = (answerId: number | null, rest: Partial<Hazard> = {}): Hazard => ({
  answerId,
  questionId: 1,
  repeatId: answerId ?? 0,
  unitSymbol: 'Ongoing',
  ...rest,
});

it('counts the live hazards that the user has not confirmed', () => {
  const answers = [
    hazard(12),
    hazard(123),
    hazard(45),
    hazard(5, { unitSymbol: 'Draft' }),
    hazard(6, { unitSymbol: 'LiveUntil', upperWarning: Date.now() + 60_000 }),
    hazard(7, { unitSymbol: 'LiveUntil', upperWarning: Date.now() - 1 }),
    hazard(8, { unitSymbol: 'LiveUntil' }),
    hazard(9, { whenDeleted: 1 }),
  ];
  const hazardBoard = { formInstanceId: 1, answers, acknowledgedAnswerIds: '123,45' };
  const loaded = hazardReducer(undefined, { type: 'HAZARD_BOARD_LOADED', hazardBoard } as { type: string });
  expect(loaded.hazardBoard?.unacknowledgedHazardCount).toBe(2);
  expect(loaded.hazardBoard?.answers).toHaveLength(7);

  const hazardBoardFormInstance = {
    formInstanceId: 1,
    answers: [hazard(12, { whenDeleted: 1 }), hazard(null, { repeatId: 124 }), hazard(null, { repeatId: 125 })],
  };
  const saved = hazardReducer(loaded, { type: 'HAZARD_ANSWER_SAVED', hazardBoardFormInstance } as { type: string });
  expect(saved.hazardBoard?.unacknowledgedHazardCount).toBe(3);
  expect(saved.hazardBoard?.answers).toHaveLength(8);

  // both have gone up since, where a colleague's had taken the place of one
  const formInstance = { formInstanceId: 1, answers: [hazard(124, { createdByStaffId: 5 }), hazard(125), hazard(126)] };
  const sent = hazardReducer(saved, { type: 'FORM_UPDATE_FORM_INSTANCE', formInstance } as { type: string });
  expect(sent.hazardBoard?.answers?.slice(-3)).toEqual(formInstance.answers);
  expect(sent.hazardBoard?.answers).toHaveLength(9);
});

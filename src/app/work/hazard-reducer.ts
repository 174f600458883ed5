import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { upsert } from '../store/upsert';
import { HazardUtil, type Hazard, type HazardBoard } from './hazard';

export interface HazardState {
  isLoadingData: boolean;
  /** That of the selected site. */
  hazardBoard: HazardBoard | null;
  editedHazard: Hazard | null;
}

export const hazardReducer = combineReducers({
  isLoadingData: leafReducer<HazardState['isLoadingData']>(false, {
    HAZARD_BOARD_LOAD: () => true,
    HAZARD_BOARD_LOADED: () => false,
    HAZARD_BOARD_LOAD_ERROR: () => false,
    USER_LOGOUT: () => false,
  }),
  hazardBoard: leafReducer<HazardState['hazardBoard']>(null, {
    HAZARD_BOARD_LOAD: () => null,
    HAZARD_BOARD_LOADED: (_, { hazardBoard }) => hazardBoard && counted(withoutDeleted(hazardBoard)),
    HAZARD_ANSWER_SAVED: (hazardBoard, { hazardBoardFormInstance }) =>
      counted(hazardBoard ? withSaved(hazardBoard, hazardBoardFormInstance.answers ?? []) : hazardBoardFormInstance),
    HAZARD_BOARD_HAZARDS_ACKNOWLEDGED: (_, { hazardBoard }) => counted(hazardBoard),
    HAZARD_BOARD_LOAD_ERROR: () => null,
    USER_LOGOUT: () => null,
  }),
  editedHazard: leafReducer<HazardState['editedHazard']>(null, {
    HAZARD_EDIT: (_, { hazard }) => hazard,
    HAZARD_ANSWER_SAVED: () => null,
    USER_LOGOUT: () => null,
  }),
});

function withSaved(hazardBoard: HazardBoard, saved: Hazard[]): HazardBoard {
  const answers = saved.reduce<Hazard[]>(
    (hazards, hazard) => (hazard.answerId ? upsert(hazards, 'answerId', hazard) : [...hazards, hazard]),
    hazardBoard.answers ?? [],
  );
  return withoutDeleted({ ...hazardBoard, answers });
}

function withoutDeleted(hazardBoard: HazardBoard): HazardBoard {
  return { ...hazardBoard, answers: (hazardBoard.answers ?? []).filter(hazard => !hazard.whenDeleted) };
}

function counted(hazardBoard: HazardBoard): HazardBoard {
  const { answers, acknowledgedAnswerIds } = hazardBoard;
  return {
    ...hazardBoard,
    unacknowledgedHazardCount: HazardUtil.countUnacknowledgedLiveAnswers(answers, acknowledgedAnswerIds),
  };
}

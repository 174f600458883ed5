import { isSameInstance } from '../forms/engine/instance-identity';
import { isSame } from '../services/same-list';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { RecordSave } from '../store/record-save';
import { type Hazard, type HazardBoard, HazardUtil, putHazards } from './hazard';

export interface HazardState {
  isLoadingData: boolean;
  /** Neither the server nor the device could say what is on the board. */
  loadFailed: boolean;
  /** That of the selected site. */
  hazardBoard: HazardBoard | null;
  editedHazard: Hazard | null;
  isAcknowledging: boolean;
  /** What became of the hazard that was saved last. */
  hazardSave: RecordSave;
}

export const hazardReducer = combineReducers({
  isLoadingData: leafReducer<HazardState['isLoadingData']>(false, {
    HAZARD_BOARD_LOAD: () => true,
    HAZARD_BOARD_LOADED: () => false,
    HAZARD_BOARD_LOAD_ERROR: () => false,
    USER_LOGOUT: () => false,
  }),
  loadFailed: leafReducer<HazardState['loadFailed']>(false, {
    HAZARD_BOARD_LOAD: () => false,
    HAZARD_BOARD_LOAD_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
  hazardBoard: leafReducer<HazardState['hazardBoard']>(null, {
    // the same board stays while it is loaded again, and when that fails
    HAZARD_BOARD_LOAD: (hazardBoard, { siteId }) => (hazardBoard?.siteId === siteId ? hazardBoard : null),
    HAZARD_BOARD_LOADED: (held, { hazardBoard }) => {
      const loaded = hazardBoard && counted(withoutDeleted(hazardBoard));
      return isSame(loaded, held) ? held : loaded;
    },
    HAZARD_ANSWER_SAVED: (hazardBoard, { hazardBoardFormInstance: saved }) =>
      hazardBoard && isSameInstance(hazardBoard, saved) ? counted(withSaved(hazardBoard, saved)) : hazardBoard,
    // what waited has gone up, perhaps to other places
    FORM_UPDATE_FORM_INSTANCE: (hazardBoard, { formInstance }) => {
      if (!hazardBoard || !isSameInstance(hazardBoard, formInstance)) return hazardBoard;
      const answers = hazardBoard.answers?.filter(({ answerId }) => answerId);
      return counted(withSaved({ ...hazardBoard, answers }, formInstance as HazardBoard));
    },
    HAZARD_BOARD_HAZARDS_ACKNOWLEDGED: (hazardBoard, { hazardBoard: news }) =>
      hazardBoard?.formInstanceId === news.formInstanceId
        ? counted(withoutDeleted({ ...hazardBoard!, ...news }))
        : hazardBoard,
    USER_LOGOUT: () => null,
  }),
  editedHazard: leafReducer<HazardState['editedHazard']>(null, {
    HAZARD_EDIT: (_, { hazard }) => hazard,
    HAZARD_ANSWER_SAVED: () => null,
    USER_LOGOUT: () => null,
  }),
  isAcknowledging: leafReducer<HazardState['isAcknowledging']>(false, {
    HAZARD_BOARD_ACKNOWLEDGE_HAZARDS: () => true,
    HAZARD_BOARD_HAZARDS_ACKNOWLEDGED: () => false,
    HAZARD_BOARD_LOAD_ERROR: () => false,
    USER_LOGOUT: () => false,
  }),
  hazardSave: leafReducer<HazardState['hazardSave']>(null, {
    HAZARD_ANSWER_SAVE: () => 'saving',
    HAZARD_ANSWER_SAVED: () => 'saved',
    HAZARD_ANSWER_SAVE_ERROR: () => 'failed',
    USER_LOGOUT: () => null,
  }),
});

const withSaved = (hazardBoard: HazardBoard, { answers }: HazardBoard): HazardBoard =>
  withoutDeleted({ ...hazardBoard, answers: putHazards(hazardBoard.answers, answers) });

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

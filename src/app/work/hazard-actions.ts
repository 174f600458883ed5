import { inject, Injectable } from '@angular/core';
import type { Staff } from '../people/staff';
import type { User } from '../signin/user';
import { AppStore } from '../store/app-store';
import type { Hazard, HazardBoard } from './hazard';

@Injectable({ providedIn: 'root' })
export class HazardActions {
  private readonly store = inject(AppStore);

  hazardBoardLoad(siteId: number) {
    return this.store.dispatch({ type: 'HAZARD_BOARD_LOAD', siteId } as const);
  }

  hazardBoardLoaded(hazardBoard: HazardBoard | null) {
    return { type: 'HAZARD_BOARD_LOADED', hazardBoard } as const;
  }

  hazardBoardLoadError(message: string) {
    return { type: 'HAZARD_BOARD_LOAD_ERROR', message } as const;
  }

  acknowledgeHazards(hazardBoard: HazardBoard, liveHazards: Hazard[], user: User, organisationTimezone: string) {
    return this.store.dispatch({
      type: 'HAZARD_BOARD_ACKNOWLEDGE_HAZARDS',
      hazardBoard,
      liveHazards,
      user,
      organisationTimezone,
    } as const);
  }

  /** With the hazards where they have changed. */
  hazardsAcknowledged(hazardBoard: Pick<HazardBoard, 'formInstanceId' | 'acknowledgedAnswerIds' | 'answers'>) {
    return { type: 'HAZARD_BOARD_HAZARDS_ACKNOWLEDGED', hazardBoard } as const;
  }

  hazardAnswerSave(staff: Staff, hazard: Hazard) {
    return this.store.dispatch({ type: 'HAZARD_ANSWER_SAVE', staff, hazard } as const);
  }

  hazardAnswerSaved(hazardBoardFormInstance: HazardBoard) {
    return { type: 'HAZARD_ANSWER_SAVED', hazardBoardFormInstance } as const;
  }

  /** Takes the text or the failure itself. */
  hazardAnswerSaveError(message: unknown) {
    return { type: 'HAZARD_ANSWER_SAVE_ERROR', message } as const;
  }

  editHazard(hazard: Hazard) {
    return this.store.dispatch({ type: 'HAZARD_EDIT', hazard } as const);
  }
}

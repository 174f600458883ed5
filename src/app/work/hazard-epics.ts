import { inject, Injectable } from '@angular/core';
import { catchError, map, of, switchMap } from 'rxjs';
import { withApiTrace } from '../services/api-trace';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { HazardActions } from './hazard-actions';
import { HazardService } from './hazard-service';

@Injectable({ providedIn: 'root' })
export class HazardEpics {
  private readonly hazardActions = inject(HazardActions);
  private readonly hazardService = inject(HazardService);
  private readonly store = inject(AppStore);

  /** Gives up the board of the site that was selected before. */
  readonly loadHazardBoard: Epic = action$ =>
    action$.pipe(
      actionsOfType('HAZARD_BOARD_LOAD'),
      switchMap(({ siteId }) =>
        this.hazardService.retrieveHazardBoard(siteId).pipe(
          withApiTrace('loadHazardBoard'),
          map(hazardBoard => this.hazardActions.hazardBoardLoaded(hazardBoard)),
          catchError((error: Error) =>
            of(this.hazardActions.hazardBoardLoadError(error.message || 'There was an error loading the hazard board')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );
}

import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { whileSignedIn } from '../store/while-signed-in';
import type { GlobalConstant } from './global-constant';
import { GlobalConstantService } from './global-constant-service';
import { Logger, LogLevel } from './logger';
import { OfflineServiceProvider } from './offline-service';

/** The work that belongs to no domain: the server's constants, and errors made on purpose. */
@Injectable({ providedIn: 'root' })
export class AppEpics {
  private readonly appActions = inject(AppActions);
  private readonly globalConstantService = inject(GlobalConstantService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly loadGlobalConstants: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOAD_GLOBAL_CONSTANT'),
      mergeMap(({ organisationId, forMaintenanceWindow }) =>
        this.globalConstantService.getGlobalConstants(forMaintenanceWindow).pipe(
          map(constants => {
            if (!constants) throw new Error('No globalConstants available');
            this.keepGlobalConstants(constants);
            return this.appActions.globalConstantLoaded(constants, organisationId, forMaintenanceWindow);
          }),
          catchError(error => {
            if (!forMaintenanceWindow) {
              this.appActions.hideLoading();
              this.appActions.showAlertMessage(
                'Oops we could not load your configuration. Please close the app and restart.',
              );
            }
            return of(this.appActions.globalConstantLoadError(error.message));
          }),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly testingCrashThrowError: Epic = action$ =>
    action$.pipe(
      actionsOfType('TESTING_CRASH_THROW_ERROR_IN_EPIC'),
      map(() => {
        throw new Error('This is a test error from TESTING_CRASH_THROW_ERROR_IN_EPIC');
      }),
    );

  readonly testingCrashThrowErrorAsync: Epic = action$ =>
    action$.pipe(
      actionsOfType('TESTING_CRASH_THROW_ERROR_IN_EPIC_ASYNC'),
      mergeMap(async () => {
        try {
          await new Promise((_, reject) => setTimeout(reject, 1000, 'Test message'));
          return this.appActions.testingCrashThrowErrorInEpicAsyncComplete();
        } catch (error) {
          Logger.log(LogLevel.DEBUG, 'app-epics', 'testingCrashThrowErrorAsync', 'catching error:', error);
          return this.appActions.testingCrashThrowErrorInEpicAsyncFailed(
            'There was an error caught in testingAsyncMethod',
          );
        }
      }),
    );

  readonly testingCrashHeartBeat: Epic = action$ =>
    action$.pipe(
      actionsOfType('TESTING_CRASH_HEART_BEAT'),
      map(() => this.appActions.testingCrashHeartBeatComplete()),
    );

  private keepGlobalConstants(constants: GlobalConstant): void {
    void this.offlineService.saveGlobalConstant(constants);
    if (constants.faultReasonResourceType) {
      Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID = constants.faultReasonResourceType;
    }
  }
}

import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of, switchMap } from 'rxjs';
import type { Equipment } from '../equipment/equipment';
import { EquipmentActions } from '../equipment/equipment-actions';
import { EquipmentService } from '../equipment/equipment-service';
import { FormOpening } from '../forms/engine/form-opening';
import { Logger, LogLevel } from '../services/logger';
import { Overlays } from '../services/overlays';
import { PopUpService } from '../services/pop-up-service';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { DeepLinkActions } from './deep-link-actions';
import { DeepLinkEntityType, DeepLinkService } from './deep-link-service';

const LOOKUP_FAILED = 'Sorry, there was an error finding anything linked to that code.';

/** Opens what a scanned code stands for. */
@Injectable({ providedIn: 'root' })
export class DeepLinkEpics {
  private readonly appActions = inject(AppActions);
  private readonly deepLinkActions = inject(DeepLinkActions);
  private readonly deepLinkService = inject(DeepLinkService);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentService = inject(EquipmentService);
  private readonly formOpening = inject(FormOpening);
  private readonly overlays = inject(Overlays);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  readonly loadDeepLinkedEntityDetails: Epic = action$ =>
    action$.pipe(
      actionsOfType('DEEP_LINK_GET_ENTITY_DETAILS'),
      mergeMap(({ deepLinkId }) => {
        if (this.formOpening.isFillingInAnother()) return of(this.deepLinkActions.getEntityDetailsComplete());
        return this.deepLinkService.retrieveDeepLinkEntityDetail(deepLinkId, DeepLinkEntityType.ALL, true).pipe(
          switchMap(async detail => ({ ...detail, mayOpen: !detail.equipment || (await this.makeWay()) })),
          map(({ equipment, mayOpen }) => {
            if (mayOpen) this.open(equipment);
            return this.deepLinkActions.getEntityDetailsComplete();
          }),
          catchError(error => {
            Logger.log(LogLevel.ERROR, 'deep-link-epics', 'loadDeepLinkedEntityDetails', error);
            this.reportNothing(LOOKUP_FAILED);
            return of(this.deepLinkActions.getEntityDetailsError(LOOKUP_FAILED));
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  /** The user may have opened a form while the code was looked up. */
  private async makeWay(): Promise<boolean> {
    return !this.formOpening.isFillingInAnother() && this.overlays.closeAll();
  }

  private open(equipment: Equipment | undefined): void {
    if (equipment) {
      this.equipmentActions.editEquipment(equipment);
      this.appActions.setPreviousPage('equipment');
      this.equipmentService.openEquipmentDetailsPage(equipment);
    } else {
      const message = this.store.getState().networkStatus ? '' : 'You are offline, please try again when online.';
      this.reportNothing('No linked entity could be found.', message);
    }
  }

  private reportNothing(subHeader: string, message = ''): void {
    void this.popUpService.showAlert({
      header: 'No Results Found',
      subHeader,
      message,
      backdropDismiss: false,
      buttons: ['OK'],
    });
  }
}

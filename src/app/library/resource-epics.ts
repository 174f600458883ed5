import { inject, Injectable } from '@angular/core';
import { catchError, defer, distinctUntilChanged, map, mergeMap, of, timeout } from 'rxjs';
import { AttachmentService } from '../services/attachment-service';
import { Logger, LogLevel } from '../services/logger';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { DrovexService, foodItemsOf } from './drovex-service';
import { ResourceActions } from './resource-actions';
import { joinCategories } from './resource-categories';
import { ResourceService } from './resource-service';

const ATTACHMENTS_LIMIT_MSECS = 60_000;

@Injectable({ providedIn: 'root' })
export class ResourceEpics {
  private readonly attachmentService = inject(AttachmentService);
  private readonly drovexService = inject(DrovexService);
  private readonly resourceActions = inject(ResourceActions);
  private readonly resourceService = inject(ResourceService);
  private readonly store = inject(AppStore);

  readonly loadResourceList: Epic = action$ =>
    action$.pipe(
      actionsOfType('RESOURCE_LIST_LOAD'),
      mergeMap(({ orgId }) => this.resourceService.retrieveResourceList(orgId).pipe(whileSignedIn(this.store))),
      // a library without news is shown already, with the files that it has got since
      distinctUntilChanged((former, resources) => !!resources && resources === former),
      map(resources =>
        resources
          ? this.resourceActions.resourceListLoaded(resources, joinCategories(resources))
          : this.resourceActions.resourceListLoadError('The resources could not be loaded'),
      ),
    );

  /** The files of what the user looks at; without news of them, those that the record came with. */
  readonly loadResourceAttachments: Epic = action$ =>
    action$.pipe(
      actionsOfType('RESOURCE_SELECT'),
      mergeMap(({ selectedResource }) => {
        const { resourceId, attachments } = selectedResource;
        const isOnline = this.store.getState().networkStatus;
        return (
          isOnline
            ? this.attachmentService.retrieveAttachmentDetail(Configuration.RESOURCE_PARENT_TYPE_ID, resourceId)
            : of(null)
        ).pipe(
          timeout(ATTACHMENTS_LIMIT_MSECS),
          catchError(error => {
            Logger.log(LogLevel.ERROR, 'resource-epics', 'loadResourceAttachments', error);
            return of(null);
          }),
          map(received =>
            this.resourceActions.resourceAttachmentsLoaded(received ?? attachments ?? null, selectedResource),
          ),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly searchDrovexProducts: Epic = action$ =>
    action$.pipe(
      actionsOfType('RESOURCE_SEARCH_DROVAN'),
      mergeMap(({ drovanUrl, storeId, searchTerm, departmentId, drovanUsername, drovanPassword }) =>
        defer(() =>
          this.drovexService.searchDrovanProducts(drovanUrl, storeId, searchTerm, drovanUsername, drovanPassword),
        ).pipe(
          map(reply => {
            if (!reply) return this.resourceActions.drovanSearchError('Drovan Product Search Failed');
            const { organisationId } = this.store.getState().organisationState!;
            return this.resourceActions.drovanProductsLoaded(foodItemsOf(reply, departmentId, organisationId));
          }),
          catchError(error => {
            Logger.log(LogLevel.ERROR, 'resource-epics', 'searchDrovexProducts', error);
            return of(this.resourceActions.drovanSearchError('Search Error (check you are on a Drovan network)'));
          }),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly saveResourceItem: Epic = action$ =>
    action$.pipe(
      actionsOfType('RESOURCE_SAVE_RESOURCE'),
      mergeMap(({ resourceItem }) =>
        this.resourceService.saveResourceItem(resourceItem).pipe(
          map(saved => this.resourceActions.resourceSaved(saved)),
          catchError(error => {
            Logger.log(LogLevel.ERROR, 'resource-epics', 'saveResourceItem', error);
            return of(this.resourceActions.saveResourceError(error));
          }),
          whileSignedIn(this.store),
        ),
      ),
    );
}

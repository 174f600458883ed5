import { inject, Injectable } from '@angular/core';
import { filter, finalize, map, type Observable, take, tap } from 'rxjs';
import type { Resource } from '../../library/resource';
import { ResourceActions } from '../../library/resource-actions';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';

/** Searches the customer's catalogue of products, and tells the user how that goes. */
@Injectable({ providedIn: 'root' })
export class ProductSearch {
  private readonly appActions = inject(AppActions);
  private readonly resourceActions = inject(ResourceActions);
  private readonly store = inject(AppStore);

  /** Whether the organisation has a catalogue. */
  isOffered(): boolean {
    const { globalConstant, organisationState } = this.store.getState();
    const { drovexApiPassword, drovexApiUsername, externalId, groupExternalId } = organisationState ?? {};
    return !!(
      globalConstant?.drovanProductUrl &&
      drovexApiPassword &&
      drovexApiUsername &&
      externalId &&
      groupExternalId
    );
  }

  search(term: string): Observable<Resource[]> {
    const { globalConstant, organisationState } = this.store.getState();
    const { drovexApiPassword, drovexApiUsername, externalId, groupExternalId } = organisationState!;
    this.resourceActions.searchForDrovanProduct(
      globalConstant!.drovanProductUrl!,
      externalId!,
      term,
      groupExternalId!,
      drovexApiUsername,
      drovexApiPassword,
    );
    this.appActions.showLoadingWithMessage(`Searching ${term}`);
    return this.store
      .select(({ resourceState }) => resourceState)
      .pipe(
        filter(({ searching }) => !searching),
        take(1),
        finalize(() => this.appActions.hideLoading()),
        tap(({ lastDrovanProductSearchResult: products, message }) =>
          this.appActions.showToastMessage(
            products ? `${products.length} products found...` : message || 'No products found...',
          ),
        ),
        map(({ lastDrovanProductSearchResult }) => lastDrovanProductSearchResult ?? []),
      );
  }
}

import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';

@Injectable({ providedIn: 'root' })
export class DeepLinkActions {
  private readonly store = inject(AppStore);

  registerDeepLinkId(deepLinkId: string) {
    return this.store.dispatch({ type: 'DEEP_LINK_REGISTER_DEEP_LINK_ID', deepLinkId } as const);
  }

  getEntityDetails(deepLinkId: string) {
    return this.store.dispatch({ type: 'DEEP_LINK_GET_ENTITY_DETAILS', deepLinkId } as const);
  }

  getEntityDetailsComplete() {
    return { type: 'DEEP_LINK_GET_ENTITY_DETAILS_COMPLETE' } as const;
  }

  getEntityDetailsError(errorMessage: string) {
    return { type: 'DEEP_LINK_GET_ENTITY_DETAILS_ERROR', errorMessage } as const;
  }
}

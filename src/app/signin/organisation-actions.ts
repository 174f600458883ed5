import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { OrganisationDetails } from './organisation';
import type { User } from './user';

@Injectable({ providedIn: 'root' })
export class OrganisationActions {
  private readonly store = inject(AppStore);

  loadOrganisationInfo(organisationId: number) {
    return { type: 'ORGANISATION_DETAIL_LOAD', organisationId } as const;
  }

  organisationInfoLoaded(organisationDetails: OrganisationDetails) {
    return { type: 'ORGANISATION_DETAIL_LOADED', organisationDetails } as const;
  }

  organisationInfoLoadError(message: string) {
    return { type: 'ORGANISATION_DETAIL_LOAD_ERROR', message } as const;
  }

  uploadUserAvatar(user: User, base64Image: string) {
    return this.store.dispatch({ type: 'ORGANISATION_UPLOAD_USER_AVATAR', user, base64Image } as const);
  }

  userAvatarUploaded(filePath: string, user: User) {
    return { type: 'ORGANISATION_USER_AVATAR_UPLOADED', filePath, user } as const;
  }

  saveUser(user: User) {
    return this.store.dispatch({ type: 'ORGANISATION_SAVE_USER', user } as const);
  }

  userSaved(user: User | null) {
    return { type: 'ORGANISATION_USER_SAVED', user } as const;
  }
}

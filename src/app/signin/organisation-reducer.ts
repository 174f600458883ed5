import { leafReducer } from '../store/leaf-reducer';
import type { ActivityType, Organisation } from './organisation';

export interface OrganisationKeys {
  /** Its presence means that somebody is signed in. */
  organisationState: Organisation | null;
  activityTypes: ActivityType[] | null;
}

export const organisationReducers = {
  organisationState: leafReducer<OrganisationKeys['organisationState']>(null, {
    ORGANISATION_DETAIL_LOAD: () => null,
    ORGANISATION_DETAIL_LOADED: (_, { organisationDetails }) => organisationDetails.organisation,
    USER_LOGOUT: () => null,
  }),
  activityTypes: leafReducer<OrganisationKeys['activityTypes']>([], {
    ORGANISATION_DETAIL_LOADED: (_, { organisationDetails }) => organisationDetails.activityTypes ?? [],
    USER_LOGOUT: () => null,
  }),
};

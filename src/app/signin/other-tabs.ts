const SIGN_OUT_KEY = 'signedOutAt';
const ORGANISATION_KEY = 'openOrganisation';

/** Whoever signs out in one tab of a browser is signed out in all of them. */
export const tellOtherTabsOfSignOut = () => localStorage.setItem(SIGN_OUT_KEY, String(Date.now()));

/** The tabs share what the device holds, which belongs to one organisation: called once that is there. */
export const tellOtherTabsOfOrganisation = (organisationId: number) =>
  localStorage.setItem(ORGANISATION_KEY, String(organisationId));

/**
 * They start anew, and find nobody signed in or the other organisation: a sign-out of their own would end the session of
 * whoever comes next.
 */
export const followOtherTabs = (ownOrganisationId: () => number | undefined) =>
  addEventListener('storage', ({ key, newValue }) => {
    const ownId = ownOrganisationId();
    const isElsewhere = key === ORGANISATION_KEY && !!ownId && String(ownId) !== newValue;
    if (key === SIGN_OUT_KEY || isElsewhere) location.reload();
  });

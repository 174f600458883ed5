import { Capacitor } from '@capacitor/core';

const SIGN_OUT_KEY = 'signedOutAt';
const ORGANISATION_KEY = 'openOrganisation';
const QUESTION_KEY = 'whoHasUnsavedWork';
const ANSWER_KEY = 'hasUnsavedWork';

const ANSWER_LIMIT_MS = 1000;

/** Whoever signs out in one tab of a browser is signed out in all of them. */
export const tellOtherTabsOfSignOut = () => localStorage.setItem(SIGN_OUT_KEY, String(Date.now()));

/** The tabs share what the device holds, which belongs to one organisation: called once that is there. */
export const tellOtherTabsOfOrganisation = (organisationId: number) =>
  localStorage.setItem(ORGANISATION_KEY, String(organisationId));

/** Whether another tab holds work that a switch to another organisation would end. One that does not answer has none. */
export async function hasUnsavedWorkInOtherTabs(): Promise<boolean> {
  // a phone has no tabs, and nobody waits there for their answer
  if (Capacitor.isNativePlatform()) return false;
  const question = String(Date.now());
  return new Promise(resolve => {
    const listen = ({ key, newValue }: StorageEvent) => key === ANSWER_KEY && newValue === question && resolve(true);
    addEventListener('storage', listen);
    setTimeout(() => {
      removeEventListener('storage', listen);
      resolve(false);
    }, ANSWER_LIMIT_MS);
    localStorage.setItem(QUESTION_KEY, question);
  });
}

/**
 * They start anew, and find nobody signed in or the other organisation: a sign-out of their own would end the session of
 * whoever comes next.
 */
export const followOtherTabs = (ownOrganisationId: () => number | undefined, hasUnsavedWork: () => Promise<boolean>) =>
  addEventListener('storage', async ({ key, newValue }) => {
    const ownId = ownOrganisationId();
    const isElsewhere = key === ORGANISATION_KEY && !!ownId && String(ownId) !== newValue;
    if (key === SIGN_OUT_KEY || isElsewhere) location.reload();
    if (key === QUESTION_KEY && newValue && (await hasUnsavedWork())) localStorage.setItem(ANSWER_KEY, newValue);
  });

const KEY = 'signedOutAt';

/** Whoever signs out in one tab of a browser is signed out in all of them. */
export const tellOtherTabsOfSignOut = () => localStorage.setItem(KEY, String(Date.now()));

/** They start anew and find nobody signed in: a sign-out of their own would end the session of whoever comes next. */
export const followSignOutOfOtherTabs = () =>
  addEventListener('storage', ({ key }) => {
    if (key === KEY) location.reload();
  });

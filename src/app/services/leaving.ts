import { type ChildrenOutletContexts, PRIMARY_OUTLET } from '@angular/router';

/** Whether a browser would ask before the app is closed now, as over a save that is under way. */
export const isHeldBack = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));

/** What the page on show says; it may ask the user about unsaved changes. */
export async function mayLeavePage(outlets: ChildrenOutletContexts): Promise<boolean> {
  const outlet = outlets.getContext(PRIMARY_OUTLET)?.outlet;
  const page = outlet?.isActivated ? (outlet.component as { mayLeave?(): Promise<boolean> }) : {};
  return (await page.mayLeave?.()) ?? true;
}

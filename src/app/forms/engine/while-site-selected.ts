import { filter, type MonoTypeOperatorFunction, type Observable, takeUntil } from 'rxjs';
import type { Action } from '../../store/action';
import { actionsOfType } from '../../store/actions-of-type';

/** Gives up what was asked for a site once another one is selected. */
export function whileSiteSelected<T>(
  action$: Observable<Action>,
  siteId: number | undefined,
): MonoTypeOperatorFunction<T> {
  return takeUntil(
    action$.pipe(
      actionsOfType('SITE_SELECT'),
      filter(({ selectedSite }) => selectedSite?.siteId !== siteId),
    ),
  );
}

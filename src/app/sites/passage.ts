import { firstValueFrom, timeout } from 'rxjs';
import type { FormInstance } from '../forms/engine/form';
import type { FormService } from '../forms/engine/form-service';
import type { PositionService } from '../services/position-service';
import type { AppState } from '../store/app-state';
import type { Site } from './site';

/** An older position is one of the way there. */
const POSITION_AGE_MS = 30_000;

/** Nobody waits longer at the gate. */
const VISIT_LIMIT_MS = 3000;

/** When somebody comes to a site or leaves it, and how far from it their device is, if it knows. */
export interface Passage {
  time: number;
  distanceMetres: number | null;
}

/** Takes up to three seconds; the time is that of the tap. */
export async function measurePassage(
  positionService: PositionService,
  site: Site | null | undefined,
): Promise<Passage> {
  const time = Date.now();
  if (!site?.latitude || !site.longitude) return { time, distanceMetres: null };
  const coords = (await positionService.getPosition(POSITION_AGE_MS))?.coords;
  if (!coords) return { time, distanceMetres: null };
  const { latitude, longitude } = coords;
  return { time, distanceMetres: positionService.getDistance(site.latitude, site.longitude, latitude, longitude) };
}

/** The user's latest visit to a site, also where another device began or ended it. Null when the server does not say in time. */
export function askForVisit(
  formService: FormService,
  { formState, userState }: AppState,
  siteId: number | null | undefined,
): Promise<FormInstance | null> {
  const { formId } = formState.checkInCheckOutForm ?? {};
  const { staffId } = userState.user ?? {};
  // without a staff member the server would answer with anybody's
  if (!formId || !staffId || !siteId) return Promise.resolve(null);
  const visit$ = formService.getLatestFormInstancesForForm(formId, staffId, siteId);
  return firstValueFrom(visit$.pipe(timeout(VISIT_LIMIT_MS))).catch(() => null);
}

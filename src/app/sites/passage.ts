import type { PositionService } from '../services/position-service';
import type { Site } from './site';

/** An older position is one of the way there. */
const POSITION_AGE_MS = 30_000;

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

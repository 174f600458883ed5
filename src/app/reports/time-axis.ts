import dayjs from 'dayjs';

const HOUR = 3_600_000;

/** The start of each day; of a shorter time, also some hours in between. */
export function marksBetween(from: number, to: number): { value: number }[] {
  const start = dayjs(from).startOf('day');
  const step = to - from > 48 * HOUR ? 24 : 6;
  const marks: { value: number }[] = [];
  // hours of the clock, which keep the marks in place on a day when it changes
  for (let hour = 0, time = from; time <= to; hour += step) {
    time = start.hour(hour).valueOf();
    if (time >= from && time <= to) marks.push({ value: time });
  }
  return marks;
}

export interface Point {
  x: number;
  y: number;
}

/** Silence that lasts so many times as long as what usually lies between two readings is no part of a line. */
const LONG_SILENCE = 4;

/** The parts of a line that were measured, apart where the sensor was silent. */
export function splitAtSilence(points: Point[]): Point[][] {
  const distances = points.slice(1).map(({ x }, before) => x - points[before].x);
  // more than one hub may relay a reading: half of the distances may be next to nothing
  const usual = distances.toSorted((one, other) => one - other)[Math.floor((distances.length - 1) * 0.75)];
  const starts = [0, ...distances.flatMap((distance, place) => (distance > LONG_SILENCE * usual ? [place + 1] : []))];
  return starts.map((start, place) => points.slice(start, starts[place + 1]));
}

/** Of a line with too many points, the lowest and the highest of each stretch, so that no peak is lost. */
export function thinOut(points: Point[], most: number): Point[] {
  if (points.length <= most) return points;
  const stretch = Math.ceil((2 * points.length) / most);
  const kept: Point[] = [];
  for (let start = 0; start < points.length; start += stretch) {
    let lowest = points[start];
    let highest = lowest;
    for (const point of points.slice(start, start + stretch)) {
      if (point.y < lowest.y) lowest = point;
      if (point.y > highest.y) highest = point;
    }
    kept.push(...(lowest === highest ? [lowest] : lowest.x < highest.x ? [lowest, highest] : [highest, lowest]));
  }
  return kept;
}

/** Both ends of what is drawn, apart even where there is only one reading. */
export function spanOf(lines: readonly { points: readonly Point[] }[]): { min: number; max: number } {
  const drawn = lines.filter(({ points }) => points.length);
  const min = Math.min(...drawn.map(({ points }) => points[0].x));
  const max = Math.max(...drawn.map(({ points }) => points.at(-1)!.x));
  if (min < max) return { min, max };
  const only = drawn.length ? min : Date.now();
  return { min: only - HOUR, max: only + HOUR };
}

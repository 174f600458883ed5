/** The server, or the device as far as it knows; null when neither could tell. */
export type ListSource = 'server' | 'device' | null;

/** A period whose instances at the selected site have been listed. */
export interface ListedPeriod {
  /** First and last millisecond. */
  start: number;
  end: number;
  /** Those of these forms; empty for all. */
  formIds: number[];
  source: ListSource;
  /** Everybody's, with their answers. */
  isWhole: boolean;
}

/** Who has listed what there is in a period; undefined while nobody has. */
export function sourceOf(listed: readonly ListedPeriod[], start: number, end: number): ListSource | undefined {
  const sources = listed
    .filter(period => !period.formIds.length && period.start <= start && period.end >= end)
    .map(({ source }) => source);
  return (['server', 'device', null] as const).find(source => sources.includes(source));
}

/** The newest word on each period. What the server has said is not forgotten when it cannot be reached. */
export function mergePeriods(listed: ListedPeriod[], periods: readonly ListedPeriod[]): ListedPeriod[] {
  const isSame = (one: ListedPeriod, other: ListedPeriod) =>
    one.start === other.start && one.end === other.end && String(one.formIds) === String(other.formIds);
  const news = periods.filter(
    period => period.source === 'server' || !listed.some(held => held.source === 'server' && isSame(held, period)),
  );
  return news.length ? [...listed.filter(held => !news.some(period => isSame(held, period))), ...news] : listed;
}

/** For somebody who tries again, and waits for another answer. */
export function withoutFailure(listed: ListedPeriod[], start: number, end: number): ListedPeriod[] {
  const left = listed.filter(period => period.source || period.start !== start || period.end !== end);
  return left.length < listed.length ? left : listed;
}

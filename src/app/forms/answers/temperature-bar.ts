import type { Question } from '../engine/form';

type Limits = Partial<
  Pick<
    Question,
    | 'lowerLimit'
    | 'upperLimit'
    | 'lowerWarning'
    | 'upperWarning'
    | 'lowerAutoRejectThreshold'
    | 'upperAutoRejectThreshold'
  >
>;

/** What a temperature means: all is well, somebody must say why, or the food is lost. */
type Zone = 'good' | 'warning' | 'reject';

/** Positions and heights are parts of the bar's height, from its top, in percent. */
export interface TemperatureBar {
  upper: number;
  lower: number;
  bands: { zone: Zone; height: number }[];
  /** Beside the bar, where each threshold is. */
  labels: { text: string; position: number }[];
  /** Of the limits at its ends. */
  upperLabel: string;
  lowerLabel: string;
}

/** Where a question has no thresholds: from a freezer to boiling water. */
const ALL_FOOD = { lower: -30, upper: 100 };
/** On both sides of a threshold that stands alone. */
const MARGIN = 25;
/** As high as a line of text. */
const LABEL_HEIGHT = 9;

const isSet = (value?: number | null): value is number => value !== null && value !== undefined;

/** The range that a question allows, with a band for each of its zones. */
export function temperatureBar(limits: Limits): TemperatureBar {
  const { lowerLimit, upperLimit, lowerWarning, upperWarning } = limits;
  const thresholds = [lowerWarning, upperWarning, limits.lowerAutoRejectThreshold, limits.upperAutoRejectThreshold];
  const known = [lowerLimit, upperLimit, ...thresholds].filter(isSet);
  const lowest = Math.min(...known);
  const highest = Math.max(...known);
  const margin = highest - lowest || MARGIN;
  const { lower, upper } = known.length
    ? {
        lower: isSet(lowerLimit) && lowest < highest ? lowest : lowest - margin,
        upper: isSet(upperLimit) && lowest < highest ? highest : highest + margin,
      }
    : ALL_FOOD;

  const range = { lower, upper };
  const cuts = [...new Set([upper, ...thresholds.filter(isSet), lower])].sort((one, other) => other - one);
  const bands = cuts.slice(1).map((to, index) => ({
    zone: zoneOf((cuts[index] + to) / 2, limits),
    height: positionOf(to, range) - positionOf(cuts[index], range),
  }));
  const labels = cuts
    .filter(value => value !== upper && value !== lower)
    .map(value => ({ text: numberText(value), position: positionOf(value, range) }));
  const labelOf = (end: number) => (known.includes(end) ? numberText(end) : '');
  return { ...range, bands, labels: spread(labels), upperLabel: labelOf(upper), lowerLabel: labelOf(lower) };
}

const numberText = (value: number) => String(value).replace('-', '−');

/** Held within the bar. */
export const positionOf = (temperature: number, { lower, upper }: Pick<TemperatureBar, 'lower' | 'upper'>): number =>
  Math.min(Math.max(((upper - temperature) / (upper - lower)) * 100, 0), 100);

function zoneOf(temperature: number, limits: Limits): Zone {
  const { lowerWarning, upperWarning, lowerAutoRejectThreshold, upperAutoRejectThreshold } = limits;
  const isAbove = temperature > (upperWarning ?? upperAutoRejectThreshold ?? Infinity);
  const isBelow = temperature < (lowerWarning ?? lowerAutoRejectThreshold ?? -Infinity);
  if (isAbove) return temperature > (upperAutoRejectThreshold ?? -Infinity) ? 'reject' : 'warning';
  if (isBelow) return temperature < (lowerAutoRejectThreshold ?? Infinity) ? 'reject' : 'warning';
  return 'good';
}

/** None lies over another. */
function spread(labels: TemperatureBar['labels']): TemperatureBar['labels'] {
  let next = 0;
  const down = labels.map(label => {
    const position = Math.max(label.position, next);
    next = position + LABEL_HEIGHT;
    return { ...label, position };
  });
  let previous = 100;
  return down.reduceRight<TemperatureBar['labels']>((spreadLabels, label) => {
    const position = Math.min(label.position, previous);
    previous = position - LABEL_HEIGHT;
    return [{ ...label, position }, ...spreadLabels];
  }, []);
}

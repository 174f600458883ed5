import type { ChartLook } from '../ui/drawn-chart.component';

/** In the order of the series. */
const colours = [
  '#55C22D',
  '#57f313',
  '#3CC099',
  '#06c4ff',
  '#355f3b',
  '#467791',
  '#1408fb',
  '#e3ee0d',
  '#C42A1C',
  '#FC9F32',
];

/** Any colour for what comes after those, and the same each time that it is drawn. */
export function seriesColour(index: number): string {
  while (colours.length <= index) colours.push(getRandomColor());
  return colours[index];
}

/** Lengths of strokes and gaps: some of the colours are much alike, and not everybody sees them all. */
const strokes = [[], [8, 4], [2, 3], [10, 3, 2, 3], [18, 6]];

export const seriesStroke = (index: number): number[] => strokes[index % strokes.length];

const getRandomColor = () =>
  `#${Math.floor(Math.random() * 0xffffff)
    .toString(16)
    .padStart(6, '0')}`;

/** Darker on a light page and lighter on a dark one, where it could not be told from the page. */
export const inTheme = (colour: string, look: ChartLook) =>
  `oklch(from ${colour} ${look.colour('--series-lightness')} c h)`;

import { groupBy } from '../store/group-by';
import type { ManualTemperature } from './dashboard';

/** What one chart card shows. */
export interface ChartSeriesGroup {
  /** The card's title. */
  categoryName: string;
  chartData: ChartSeries[];
  showReferenceLines: boolean;
  chartType: 'Temperature' | 'bar';
  yAxisLabel: string;
  unit: string;
}

export interface ChartSeries {
  name: string;
  series: ChartPoint[];
  // of a sensor: its equipment item, and its last reading as texts
  equipmentId?: number;
  latestReadingTime?: string;
  latestTemperature?: string;
  latestBatteryVoltage?: string;
  latestSignalStrength?: string | number;
}

export interface ChartPoint {
  /** A time on a line, in epoch milliseconds; a label under a bar. */
  name: number | string;
  value: number;
  /** The hub that relayed a sensor's reading. */
  key?: string;
  /** The warning limits of a sensor's equipment item. */
  min?: number;
  max?: number;
}

/** One chart for each category of equipment, in it one line for each item, both in the order of the rows. */
export function manualTemperatureCharts(rows: ManualTemperature[]): ChartSeriesGroup[] {
  return temperatureCharts(
    rows,
    ({ plantCategoryName }) => plantCategoryName,
    ofCategory =>
      [...groupBy(ofCategory, ({ equipmentName }) => equipmentName)].map(([name, ofEquipment]) => ({
        name,
        series: ofEquipment
          .toSorted((one, other) => one.date - other.date)
          .map(({ date, temperature }) => ({ name: date, value: temperature })),
      })),
  );
}

/** One temperature chart for each category, in the order in which the categories first occur. */
export function temperatureCharts<Item>(
  items: Item[],
  categoryOf: (item: Item) => string,
  draw: (ofCategory: Item[]) => ChartSeries[],
): ChartSeriesGroup[] {
  return [...groupBy(items, categoryOf)].map(([categoryName, ofCategory]) => ({
    categoryName,
    chartData: draw(ofCategory),
    showReferenceLines: false,
    chartType: 'Temperature',
    yAxisLabel: 'Temperature (Degrees Celsius)',
    unit: '℃',
  }));
}

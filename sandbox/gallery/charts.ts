import { Component } from '@angular/core';
import type { ChartSeries, ChartSeriesGroup } from '../../src/app/reports/chart-series';
import { ColumnChartComponent } from '../../src/app/reports/column-chart.component';
import { LineChartComponent } from '../../src/app/reports/line-chart.component';
import { SampleComponent } from './sample.component';

const HOUR = 3_600_000;

const temperatures = (categoryName: string, chartData: ChartSeries[]): ChartSeriesGroup => ({
  categoryName,
  chartData,
  showReferenceLines: false,
  chartType: 'Temperature',
  yAxisLabel: 'Temperature (Degrees Celsius)',
  unit: '℃',
});

const fridges = (count: number, readings: number) =>
  Array.from({ length: count }, (_, fridge) => ({
    name: `Fridge ${fridge + 1} (K${30500 + fridge})`,
    series: Array.from({ length: readings }, (_, reading) => ({
      name: Date.now() + (reading - readings) * HOUR,
      value: Math.round(10 * (3 + fridge / 2 + Math.sin(reading / 4 + fridge))) / 10,
    })),
  }));

/** One that measured again in between, once. */
const silentSensor = () =>
  fridges(1, 72).map(({ name, series }) => ({
    name,
    equipmentId: 1,
    series: series.filter((_, hour) => hour < 20 || hour > 52 || hour === 36),
  }));

@Component({
  selector: 'app-gallery-charts',
  imports: [ColumnChartComponent, LineChartComponent, SampleComponent],
  template: `
    @for (chart of lineCharts; track chart.categoryName) {
      <app-sample [name]="chart.categoryName"><app-line-chart [temperatures]="chart" /></app-sample>
    }
    <app-sample name="Columns"><app-column-chart [chartValues]="months" /></app-sample>
  `,
})
export default class GalleryCharts {
  protected readonly lineCharts = [
    temperatures('Ten lines', fridges(10, 72)),
    temperatures('One day', fridges(2, 24)),
    temperatures('A sensor that was silent', silentSensor()),
    temperatures('One reading', fridges(1, 1)),
    temperatures('No readings', fridges(1, 0)),
  ];
  protected readonly months: ChartSeriesGroup = {
    ...temperatures('Engagement History', [
      {
        name: 'Monthly Engagement',
        series: ['Jan-26', 'Feb-26', 'Mar-26'].map((name, at) => ({ name, value: 70 + at * 9 })),
      },
    ]),
    chartType: 'bar',
    yAxisLabel: 'by month',
  };
}

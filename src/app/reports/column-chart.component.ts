/*
 * Draws one card's series as a bar chart with a title, an axis label and a description in words.
 * The card comes in through a required input, and the template hands the drawing component a
 * function that turns that card and the current look into a Chart.js configuration. A bar's colour
 * goes by its series' place in the card.
 */
import { Component, computed, input } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import { type ChartLook, DrawnChartComponent } from '../ui/drawn-chart.component';
import { inTheme, seriesColour } from './chart-colours';
import type { ChartSeriesGroup } from './chart-series';

const HEIGHT = 200;

/** Bars side by side, a set of them for each series. */
@Component({
  selector: 'app-column-chart',
  imports: [DrawnChartComponent],
  template: `
    <p>{{ chartValues().yAxisLabel }}</p>
    <h3>{{ chartValues().categoryName }}</h3>
    <app-drawn-chart [style.height.px]="height" [label]="description()" [configure]="configure" />
  `,
  styleUrl: './chart-card.scss',
})
export class ColumnChartComponent {
  readonly chartValues = input.required<ChartSeriesGroup>();

  protected readonly height = HEIGHT;
  /**
   * Reads like "Deliveries: Mon 2, Tue 0", with a semicolon between series; a series without
   * points reads "nothing yet".
   */
  protected readonly description = computed(() =>
    this.chartValues()
      .chartData.map(
        ({ name, series }) =>
          `${name}: ${series.map(({ name, value }) => `${name} ${value}`).join(', ') || 'nothing yet'}`,
      )
      .join('; '),
  );

  /**
   * An arrow function in a field keeps `this` bound when the child component calls it. The labels
   * under the bars come from the first series alone, so the other series need the same points in
   * the same order.
   */
  protected readonly configure = (look: ChartLook): ChartConfiguration<'bar'> => {
    const { font, grid, ticks } = look;
    const { chartData } = this.chartValues();
    return {
      type: 'bar',
      data: {
        labels: chartData[0]?.series.map(({ name }) => name),
        datasets: chartData.map(({ name, series }, index) => ({
          label: name,
          data: series.map(({ value }) => value),
          backgroundColor: inTheme(seriesColour(index), look),
        })),
      },
      options: {
        animation: false,
        maintainAspectRatio: false,
        hover: { mode: undefined },
        scales: { x: { grid: { display: false }, ticks }, y: { beginAtZero: true, grid, ticks } },
        plugins: {
          legend: { align: 'start', labels: { boxWidth: 10, color: look.colour('--ion-text-color'), font } },
          tooltip: { titleFont: font, bodyFont: font },
        },
      },
    };
  };
}

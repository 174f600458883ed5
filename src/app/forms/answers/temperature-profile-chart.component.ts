import { Component, input } from '@angular/core';
import type { ChartConfiguration, ChartDataset } from 'chart.js';
import { type ChartLook, DrawnChartComponent } from '../../ui/drawn-chart.component';
import {
  computeTickStep,
  type ProfileRow,
  type TemperatureProfileSettings,
  timeFormatting,
} from './temperature-profile';

/** Beyond it they would only hide the line. */
const MOST_POINT_MARKERS = 300;
const LOWER_LIMIT = 'Lower limit';
const UPPER_LIMIT = 'Upper limit';

/** The recorded temperatures over the band that they shall stay in. */
@Component({
  selector: 'app-temperature-profile-chart',
  imports: [DrawnChartComponent],
  template: '<app-drawn-chart label="Temperature Profile" [configure]="configure" />',
})
export class TemperatureProfileChartComponent {
  readonly settings = input.required<TemperatureProfileSettings>();
  readonly rows = input.required<ProfileRow[]>();

  protected readonly configure = ({ colour, font, grid, ticks }: ChartLook): ChartConfiguration<'line'> => {
    const { isCoolingProfile, limits } = this.settings();
    const stepSize = computeTickStep(limits, this.rows());
    const first = Math.min(0, ...this.rows().map(({ x }) => x));
    const text = { display: true, color: colour('--ion-text-color') };
    return {
      type: 'line',
      data: { datasets: this.genDatasets(colour('--ion-color-primary'), colour('--app-answered')) },
      options: {
        animation: false,
        maintainAspectRatio: false,
        events: [],
        scales: {
          x: {
            type: 'linear',
            grid,
            // where only every other mark has room, the start is one of them
            min: Math.floor(first / stepSize / 2) * stepSize * 2,
            ticks: {
              ...ticks,
              includeBounds: false,
              stepSize,
              callback: minutes => timeFormatting(Number(minutes)),
            },
          },
          y: {
            grace: '5%',
            grid,
            ticks: { ...ticks, callback: degrees => `${degrees}°C` },
            title: { ...text, text: 'Temperature', font },
          },
        },
        plugins: {
          title: { ...text, text: 'Temperature Profile', font: { ...font, size: font.size! * 1.15 } },
          legend: {
            labels: {
              color: text.color,
              font,
              usePointStyle: true,
              // the line that matters
              filter: ({ text }) => text !== (isCoolingProfile ? LOWER_LIMIT : UPPER_LIMIT),
            },
          },
        },
      },
    };
  };

  private genDatasets(lineColour: string, bandColour: string): ChartDataset<'line'>[] {
    const rows = this.rows();
    const limit = (label: string, bound: (...values: number[]) => number): ChartDataset<'line'> => ({
      label,
      data: this.settings().limits.map(({ x, y }) => ({ x, y: bound(...y) })),
      borderColor: bandColour,
      borderDash: [5, 5],
      borderWidth: 2,
      pointRadius: 0,
      pointStyle: 'line',
    });
    const recorded: ChartDataset<'line'> = {
      label: 'Recorded temperature',
      data: rows,
      borderColor: lineColour,
      backgroundColor: lineColour,
      pointRadius: rows.length > MOST_POINT_MARKERS ? 0 : 3,
      pointStyle: 'line',
    };
    return [
      ...(rows.length ? [recorded] : []),
      // the band between the two
      { ...limit(LOWER_LIMIT, Math.min), fill: '+1', backgroundColor: `rgb(from ${bandColour} r g b / 18%)` },
      limit(UPPER_LIMIT, Math.max),
    ];
  }
}

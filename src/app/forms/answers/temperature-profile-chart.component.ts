import { afterNextRender, Component, DestroyRef, type ElementRef, inject, input, viewChild } from '@angular/core';
import {
  Chart,
  type ChartDataset,
  Filler,
  Legend,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Title,
} from 'chart.js';
import {
  computeTickStep,
  type ProfileRow,
  type TemperatureProfileSettings,
  timeFormatting,
} from './temperature-profile';

Chart.register(Filler, Legend, LinearScale, LineController, LineElement, PointElement, Title);

/** Beyond it they would only hide the line. */
const MOST_POINT_MARKERS = 300;
const LOWER_LIMIT = 'Lower limit';
const UPPER_LIMIT = 'Upper limit';

/** The recorded temperatures over the band that they shall stay in. */
@Component({
  selector: 'app-temperature-profile-chart',
  template: '<canvas #canvas role="img" aria-label="Temperature Profile"></canvas>',
  styles: `
    :host {
      display: block;
      position: relative;
      height: 300px;
    }
  `,
})
export class TemperatureProfileChartComponent {
  readonly settings = input.required<TemperatureProfileSettings>();
  readonly rows = input.required<ProfileRow[]>();

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  constructor() {
    let chart: Chart | undefined;
    afterNextRender(() => (chart = this.draw()));
    inject(DestroyRef).onDestroy(() => chart?.destroy());
  }

  private draw(): Chart {
    const canvas = this.canvas().nativeElement;
    const style = getComputedStyle(canvas);
    const colour = (name: string) => style.getPropertyValue(name);
    const { isCoolingProfile, limits } = this.settings();
    const stepSize = computeTickStep(limits, this.rows());
    const first = Math.min(0, ...this.rows().map(({ x }) => x));
    const font = {
      family: style.fontFamily,
      size: parseFloat(getComputedStyle(document.documentElement).fontSize) * 0.8,
    };
    const grid = { color: colour('--app-line') };
    const ticks = { color: colour('--app-muted'), font };
    const text = { display: true, color: colour('--ion-text-color') };
    return new Chart(canvas, {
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
              maxRotation: 0,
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
          title: { ...text, text: 'Temperature Profile', font: { ...font, size: font.size * 1.15 } },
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
    });
  }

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

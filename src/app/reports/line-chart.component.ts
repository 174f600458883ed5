import { Component, computed, input, signal } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import dayjs from 'dayjs';
import { type ChartLook, DrawnChartComponent } from '../ui/drawn-chart.component';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { inTheme, seriesColour, seriesStroke } from './chart-colours';
import type { ChartPoint, ChartSeriesGroup } from './chart-series';
import { marksBetween, type Point, spanOf, splitAtSilence, thinOut } from './time-axis';

const HEIGHT = 300;
/** More lines than that get more room, as far as the screen has it. */
const MOST_LINES_IN_HEIGHT = 8;
const LARGEST_HEIGHT = 600;
/** Of one line; more would only hide it. */
const MOST_POINT_MARKERS = 40;
const MARKER_RADIUS = 2;
/** Of all lines together: what is drawn of them when there are more cannot be told apart. */
const MOST_POINTS = 20_000;

/** Temperatures over time, a line for each piece of equipment. A tap on its name hides the line, or shows it again. */
@Component({
  selector: 'app-line-chart',
  imports: [DrawnChartComponent, GrowingListDirective],
  templateUrl: './line-chart.component.html',
  styleUrl: './chart-card.scss',
})
export class LineChartComponent {
  readonly temperatures = input.required<ChartSeriesGroup>();

  protected readonly lines = computed(() =>
    this.temperatures().chartData.map(({ name, series, equipmentId }, index) => {
      const points = series.map(({ name, value }) => ({ x: Number(name), y: value }));
      return {
        name,
        colour: seriesColour(index),
        stroke: seriesStroke(index),
        points,
        // people measure when they come by; a sensor that says nothing has failed
        stretches: equipmentId ? splitAtSilence(points) : [points],
        ...this.describe(series),
      };
    }),
  );
  protected readonly hidden = signal<string[]>([]);
  protected readonly height = computed(() =>
    this.lines().length > MOST_LINES_IN_HEIGHT ? Math.min(LARGEST_HEIGHT, innerHeight) : HEIGHT,
  );

  protected readonly configure = (look: ChartLook): ChartConfiguration<'line', { x: number; y: number }[]> => {
    const { font, grid, ticks } = look;
    const shown = this.lines().filter(({ name }) => !this.hidden().includes(name));
    return {
      type: 'line',
      data: {
        datasets: shown.map(({ name, colour, stroke, ...line }) => ({
          label: name,
          ...drawLine(line, MOST_POINTS / shown.length),
          backgroundColor: inTheme(colour, look),
          borderColor: inTheme(colour, look),
          borderWidth: 1,
          borderDash: stroke,
        })),
      },
      options: {
        animation: false,
        maintainAspectRatio: false,
        normalized: true,
        parsing: false,
        hover: { mode: undefined },
        interaction: { mode: 'nearest', intersect: false },
        scales: {
          x: {
            ...spanOf(shown),
            type: 'linear',
            grid,
            afterBuildTicks: axis => (axis.ticks = marksBetween(axis.min, axis.max)),
            ticks: { ...ticks, callback: time => nameOfMark(Number(time)) },
          },
          y: { grid, ticks },
        },
        plugins: {
          legend: { display: false },
          tooltip: {
            titleFont: font,
            bodyFont: font,
            callbacks: {
              title: ([point]) => dayjs(point.parsed.x).format('ddd D MMM h:mm a'),
              label: ({ dataset, parsed }) => `${dataset.label}: ${this.inUnit(parsed.y!)}`,
            },
          },
        },
      },
    };
  };

  protected toggle(name: string): void {
    this.hidden.update(names => (names.includes(name) ? names.filter(other => other !== name) : [...names, name]));
  }

  /** What can be read off a line, in short and in full. */
  private describe(series: ChartPoint[]) {
    if (!series.length) return { range: 'No readings', summary: 'No readings' };
    const lowest = series.reduce((lowest, point) => (point.value < lowest.value ? point : lowest));
    const highest = series.reduce((highest, point) => (point.value > highest.value ? point : highest));
    const tell = ({ name, value }: ChartPoint) => `${this.inUnit(value)} at ${dayjs(name).format('h:mm a on D MMMM')}`;
    return {
      range: `${lowest.value} to ${this.inUnit(highest.value)}`,
      summary: `lowest ${tell(lowest)}, highest ${tell(highest)}, last ${tell(series.at(-1)!)}`,
    };
  }

  private inUnit(value: number): string {
    return `${value} ${this.temperatures().unit}`;
  }
}

/** A reading between two gaps has no line to be seen by: it gets a marker, however many there are. */
function drawLine({ points, stretches }: { points: Point[]; stretches: Point[][] }, most: number) {
  const radius = points.length > MOST_POINT_MARKERS ? 0 : MARKER_RADIUS;
  const drawn = stretches.map(stretch => thinOut(stretch, (most * stretch.length) / points.length));
  if (drawn.length === 1) return { data: drawn[0], pointRadius: radius };
  return {
    data: drawn.flatMap(stretch => [{ x: stretch[0].x, y: NaN }, ...stretch]),
    pointRadius: drawn.flatMap(stretch => [0, ...stretch.map(() => (stretch.length > 1 ? radius : MARKER_RADIUS))]),
  };
}

function nameOfMark(time: number): string {
  const mark = dayjs(time);
  return mark.format(mark.hour() ? 'h a' : 'ddd D');
}

import { afterRenderEffect, Component, DestroyRef, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import type { ChartConfiguration, ChartType, FontSpec } from 'chart.js';
import { AppStore } from '../store/app-store';

/** What a chart takes over from the page around it. */
export interface ChartLook {
  /** Of a variable, such as "--app-line". */
  colour(variable: string): string;
  font: Partial<FontSpec>;
  /** For each axis. */
  grid: { color: string };
  ticks: { color: string; font: Partial<FontSpec>; maxRotation: 0 };
}

/** As high as its host. Drawn when its reader comes near it, and anew when its configuration or the theme changes. */
@Component({
  selector: 'app-drawn-chart',
  template: '<canvas #canvas role="img" [attr.aria-label]="label()"></canvas>',
  styles: `
    :host {
      display: block;
      position: relative;
      height: 300px;
    }
  `,
})
export class DrawnChartComponent {
  /** What the chart shows, in words. */
  readonly label = input.required<string>();
  readonly configure = input.required<(look: ChartLook) => ChartConfiguration<ChartType, unknown[]>>();

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  constructor() {
    const themeMode = inject(AppStore).selectSignal(state => state.themeMode);
    const isNear = signal(false);
    const observer = new IntersectionObserver(([{ isIntersecting }]) => isNear.set(isNear() || isIntersecting), {
      rootMargin: '200px',
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    afterRenderEffect(onCleanup => {
      if (!isNear()) return;
      themeMode();
      const canvas = this.canvas().nativeElement;
      const configuration = this.configure()(lookOf(canvas));
      let isWanted = true;
      const drawn = import('./chart-library').then(({ Chart }) =>
        isWanted ? new Chart(canvas, configuration) : undefined,
      );
      onCleanup(() => {
        isWanted = false;
        void drawn.then(chart => chart?.destroy());
      });
    });
  }
}

function lookOf(canvas: HTMLCanvasElement): ChartLook {
  const style = getComputedStyle(canvas);
  const colour = (variable: string) => style.getPropertyValue(variable);
  const size = parseFloat(getComputedStyle(document.documentElement).fontSize) * 0.8;
  const font = { family: style.fontFamily, size };
  return {
    colour,
    font,
    grid: { color: colour('--app-line') },
    ticks: { color: colour('--app-muted'), font, maxRotation: 0 },
  };
}

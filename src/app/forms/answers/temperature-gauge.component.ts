import { Component, computed, input } from '@angular/core';
import { visibleTemperature } from './probe-readings';
import { positionOf, type TemperatureBar } from './temperature-bar';

/** Shows where a temperature lies among the thresholds of its question. */
@Component({
  selector: 'app-temperature-gauge',
  template: `
    <div class="bar" [class.isOutOfRange]="isOutOfRange()" [style.--position]="position()">
      @if (bar().upperLabel; as label) {
        <span class="end">{{ label }}</span>
      }
      <div class="bands" aria-hidden="true">
        @for (band of bar().bands; track $index) {
          <div [class]="band.zone" [style.height.%]="band.height"></div>
        }
      </div>
      @for (label of bar().labels; track label.text) {
        <span class="label" [style.top.%]="label.position">{{ label.text }}</span>
      }
      @if (bar().lowerLabel; as label) {
        <span class="end lower">{{ label }}</span>
      }
      @if (text(); as text) {
        <div class="line"></div>
        <output>{{ text }}</output>
      }
    </div>
  `,
  styleUrl: './temperature-gauge.component.scss',
})
export class TemperatureGaugeComponent {
  readonly bar = input.required<TemperatureBar>();
  /** None while nothing is measured. */
  readonly temperature = input<number | null>(null);
  readonly isOutOfRange = input(false);

  protected readonly text = computed(() => {
    const temperature = this.temperature();
    return temperature === null ? '' : visibleTemperature(temperature);
  });
  protected readonly position = computed(() => positionOf(this.temperature() ?? 0, this.bar()) / 100);
}

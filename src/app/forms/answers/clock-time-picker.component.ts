import { Component, computed, input, linkedSignal, output, signal } from '@angular/core';

export interface TimeOfDay {
  /** 0 to 23. */
  hour: number;
  minute: number;
}

type Ring = 'hour' | 'minute';

const NOON = 12;

/** A clock face: the hand follows the finger, first to the hour, then to the minute. */
@Component({
  selector: 'app-clock-time-picker',
  template: `
    <div class="time">
      @for (ring of rings; track ring) {
        <button
          type="button"
          role="spinbutton"
          [attr.aria-label]="ring === 'hour' ? 'Hours' : 'Minutes'"
          [attr.aria-valuenow]="value()[ring]"
          [attr.aria-valuetext]="texts()[ring]"
          [class.shown]="ring === shown()"
          (click)="shown.set(ring)"
          (focus)="shown.set(ring)"
          (keydown)="onKey(ring, $event)"
        >
          {{ texts()[ring] }}
        </button>
      }
      <div class="half" role="radiogroup" aria-label="Half of the day">
        <button type="button" role="radio" [attr.aria-checked]="!isAfternoon()" (click)="setHalf(0)">AM</button>
        <button type="button" role="radio" [attr.aria-checked]="isAfternoon()" (click)="setHalf(noon)">PM</button>
      </div>
    </div>
    <div
      #clock
      class="clock"
      aria-hidden="true"
      (pointerdown)="clock.setPointerCapture($event.pointerId); isTurning.set(true); turn($event, clock)"
      (pointermove)="isTurning() && turn($event, clock)"
      (pointerup)="release()"
      (pointercancel)="release()"
    >
      <div class="hand" [class.follows]="isTurning()" [style.rotate.deg]="angle()"></div>
      @for (number of numbers(); track number.angle) {
        <span [style.--angle.deg]="number.angle" [class.chosen]="number.value === coveredNumber()">{{
          number.label
        }}</span>
      }
    </div>
  `,
  styleUrl: './clock-time-picker.component.scss',
})
export class ClockTimePickerComponent {
  readonly time = input.required<TimeOfDay>();
  readonly timeChanged = output<TimeOfDay>();

  protected readonly noon = NOON;
  protected readonly rings = ['hour', 'minute'] as const;
  protected readonly value = linkedSignal(this.time);
  /** The ring that the face shows. */
  protected readonly shown = signal<Ring>('hour');
  protected readonly isTurning = signal(false);
  protected readonly isAfternoon = computed(() => this.value().hour >= NOON);
  protected readonly texts = computed(() => ({
    hour: String(this.value().hour % NOON || NOON),
    minute: String(this.value().minute).padStart(2, '0'),
  }));
  protected readonly numbers = computed(() =>
    Array.from({ length: 12 }, (_, index) => ({
      angle: index * 30,
      value: this.shown() === 'hour' ? index : index * 5,
      label: this.shown() === 'hour' ? String(index || NOON) : String(index * 5).padStart(2, '0'),
    })),
  );
  private readonly chosenNumber = computed(() =>
    this.shown() === 'hour' ? this.value().hour % NOON : this.value().minute,
  );
  /** Under the end of the hand. */
  protected readonly coveredNumber = computed(() =>
    this.shown() === 'hour' ? this.chosenNumber() : (Math.round(this.chosenNumber() / 5) * 5) % 60,
  );
  /** Degrees from the top. It goes on counting, so that the hand never takes the long way round. */
  protected readonly angle = linkedSignal<number, number>({
    source: () => this.chosenNumber() * (this.shown() === 'hour' ? 30 : 6),
    computation: (target, previous) => {
      const from = previous?.value ?? 0;
      return from + ((((target - from + 180) % 360) + 360) % 360) - 180;
    },
  });
  /** The digit typed just before, for the ring that is shown. */
  private readonly typed = linkedSignal({ source: this.shown, computation: () => 0 });

  protected turn({ clientX, clientY }: PointerEvent, clock: HTMLElement): void {
    const { left, top, width, height } = clock.getBoundingClientRect();
    const turns = Math.atan2(clientX - left - width / 2, top + height / 2 - clientY) / (2 * Math.PI) + 1;
    if (this.shown() === 'minute') this.set({ minute: Math.round(turns * 60) % 60 });
    else this.set({ hour: (Math.round(turns * NOON) % NOON) + this.half() });
  }

  protected release(): void {
    this.isTurning.set(false);
    this.shown.set('minute');
  }

  protected setHalf(half: number): void {
    this.set({ hour: (this.value().hour % NOON) + half });
  }

  protected onKey(ring: Ring, event: KeyboardEvent): void {
    const step = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    const size = ring === 'hour' ? 24 : 60;
    if (step) this.set({ [ring]: (this.value()[ring] + step + size) % size });
    else if (/^\d$/.test(event.key)) this.type(ring, Number(event.key));
    else return;
    event.preventDefault();
  }

  /** Two digits make a number where they can; hours stay in their half of the day. */
  private type(ring: Ring, digit: number): void {
    const both = this.typed() * 10 + digit;
    const number = both <= (ring === 'hour' ? NOON : 59) ? both : digit;
    this.typed.set(digit);
    this.set(ring === 'hour' ? { hour: (number % NOON) + this.half() } : { minute: number });
  }

  private half(): number {
    return this.isAfternoon() ? NOON : 0;
  }

  private set(change: Partial<TimeOfDay>): void {
    const { hour, minute } = this.value();
    const time = { hour, minute, ...change };
    if (time.hour === hour && time.minute === minute) return;
    this.value.set(time);
    this.timeChanged.emit(time);
  }
}

import { Component, computed, ElementRef, inject, signal } from '@angular/core';

interface Point {
  x: number;
  y: number;
}

const LARGEST = 8;
const DOUBLE_TAP = 2.5;

/** Fills its place with one picture, which two fingers, a double tap or a mouse wheel enlarge and one finger moves. */
@Component({
  selector: 'app-zoom',
  template: '<div [style.transform]="transform()"><ng-content /></div>',
  styles: `
    :host {
      position: absolute;
      inset: 0;
      overflow: hidden;
      touch-action: none;
    }
    div {
      display: flex;
      align-items: center;
      justify-content: center;
      width: 100%;
      height: 100%;
    }
  `,
  host: {
    // else the browser takes a quick move for a swipe and swallows the next tap
    '(touchmove)': '$event.preventDefault()',
    '(pointerdown)': 'hold($event)',
    '(pointermove)': 'move($event)',
    '(pointerup)': 'release($event)',
    '(pointercancel)': 'release($event)',
    '(dblclick)': 'toggle($event)',
    '(wheel)': 'turnWheel($event)',
    '(dragstart)': '$event.preventDefault()',
  },
})
export class ZoomComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly scale = signal(1);
  /** Of the content's centre from that of its place. */
  private readonly offset = signal<Point>({ x: 0, y: 0 });
  protected readonly transform = computed(
    () => `translate(${this.offset().x}px, ${this.offset().y}px) scale(${this.scale()})`,
  );
  private readonly fingers = new Map<number, Point>();

  protected hold(event: PointerEvent): void {
    this.host.setPointerCapture(event.pointerId);
    this.fingers.set(event.pointerId, this.locate(event));
  }

  protected move(event: PointerEvent): void {
    if (!this.fingers.has(event.pointerId)) return;
    const before = this.grip();
    this.fingers.set(event.pointerId, this.locate(event));
    const after = this.grip();
    this.zoom(after.spread / before.spread, before.centre, after.centre);
  }

  protected release(event: PointerEvent): void {
    this.fingers.delete(event.pointerId);
  }

  protected toggle(event: MouseEvent): void {
    this.zoom(this.scale() > 1 ? 0 : DOUBLE_TAP, this.locate(event));
  }

  protected turnWheel(event: WheelEvent): void {
    event.preventDefault();
    this.zoom(Math.exp(-event.deltaY / 400), this.locate(event));
  }

  /** Enlarges the content by a factor, and moves what lies at one point of the place to another. */
  private zoom(factor: number, from: Point, to = from): void {
    const scale = Math.min(LARGEST, Math.max(1, this.scale() * factor));
    const growth = scale / this.scale();
    const { clientWidth, clientHeight } = this.host;
    // its edges stay outside those of the place
    const keep = (offset: number, size: number) => {
      const furthest = ((scale - 1) * size) / 2;
      return Math.min(furthest, Math.max(-furthest, offset));
    };
    const { x, y } = this.offset();
    this.scale.set(scale);
    this.offset.set({
      x: keep(to.x - (from.x - x) * growth, clientWidth),
      y: keep(to.y - (from.y - y) * growth, clientHeight),
    });
  }

  private grip(): { centre: Point; spread: number } {
    const [one, other = one] = this.fingers.values();
    return {
      centre: { x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 },
      spread: Math.hypot(one.x - other.x, one.y - other.y) || 1,
    };
  }

  /** From the centre of the place. */
  private locate({ clientX, clientY }: MouseEvent): Point {
    const { left, top, width, height } = this.host.getBoundingClientRect();
    return { x: clientX - left - width / 2, y: clientY - top - height / 2 };
  }
}

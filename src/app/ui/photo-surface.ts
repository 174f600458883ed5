/** The longer side of the marked-up photo, in pixels; a smaller photo is enlarged so that its lines are fine. */
const SMALLEST = 1280;
const LARGEST = 2048;

interface Point {
  x: number;
  y: number;
}

export interface Pen {
  color: string;
  /** As wide as it looks on the screen, in pixels. */
  thickness: number;
}

/**
 * A photo on a canvas that a finger, a pen or a mouse draws on.
 * It listens to the pointer by itself: a line has no time to wait for the app's screens.
 */
export class PhotoSurface {
  private readonly canvas: HTMLCanvasElement;
  private readonly pen: () => Pen;
  private readonly context: CanvasRenderingContext2D;
  /** What was there before the drawing. */
  private readonly background: CanvasRenderingContext2D;
  private line?: { pointerId: number; place: DOMRect; middle: Point; end: Point };
  private hasPen = false;

  constructor(canvas: HTMLCanvasElement, photo: HTMLImageElement, pen: () => Pen) {
    this.canvas = canvas;
    this.pen = pen;
    const longerSide = Math.max(photo.naturalWidth, photo.naturalHeight);
    const scale = Math.min(LARGEST, Math.max(SMALLEST, longerSide)) / longerSide;
    canvas.width = Math.round(photo.naturalWidth * scale);
    canvas.height = Math.round(photo.naturalHeight * scale);
    this.context = canvas.getContext('2d')!;
    this.background = (canvas.cloneNode() as HTMLCanvasElement).getContext('2d')!;
    this.background.imageSmoothingQuality = 'high';
    // seen through the transparent parts of a drawing or a logo
    this.background.fillStyle = 'white';
    this.background.fillRect(0, 0, canvas.width, canvas.height);
    this.background.drawImage(photo, 0, 0, canvas.width, canvas.height);
    this.clear();

    // else the browser takes a quick line for a swipe and swallows the next tap
    canvas.addEventListener('touchmove', event => event.preventDefault());
    canvas.addEventListener('pointerdown', event => this.start(event));
    canvas.addEventListener('pointermove', event => this.move(event));
    canvas.addEventListener('pointerup', event => this.end(event));
    canvas.addEventListener('pointercancel', event => this.end(event));
  }

  /** Removes what was drawn since the photo was loaded or turned. */
  clear(): void {
    this.context.drawImage(this.background.canvas, 0, 0);
  }

  /** Upside down, with all that is drawn on it. */
  turn(): void {
    const { width, height } = this.canvas;
    this.background.setTransform(-1, 0, 0, -1, width, height);
    this.background.drawImage(this.canvas, 0, 0);
    this.clear();
  }

  toJpeg(): Promise<Blob> {
    return new Promise((resolve, reject) =>
      this.canvas.toBlob(
        blob => (blob ? resolve(blob) : reject(new Error('The photo cannot be encoded'))),
        'image/jpeg',
        0.85,
      ),
    );
  }

  /** Gives the memory back at once: Safari has little for canvases, and counts each until it is collected. */
  release(): void {
    this.canvas.width = 0;
    this.background.canvas.width = 0;
  }

  private start(event: PointerEvent): void {
    this.hasPen ||= event.pointerType === 'pen';
    const isHand = this.hasPen && event.pointerType === 'touch';
    if (this.line || isHand || event.button !== 0) return;
    this.canvas.setPointerCapture(event.pointerId);
    const place = this.canvas.getBoundingClientRect();
    const { color, thickness } = this.pen();
    this.context.strokeStyle = color;
    this.context.lineWidth = (thickness * this.canvas.width) / place.width;
    this.context.lineCap = 'round';
    this.context.lineJoin = 'round';
    const point = this.locate(event, place);
    this.line = { pointerId: event.pointerId, place, middle: point, end: point };
    // a line without any length would not be seen
    this.drawTo({ x: point.x + 0.1, y: point.y });
  }

  private move(event: PointerEvent): void {
    if (event.pointerId !== this.line?.pointerId) return;
    // where the pointer was since the last frame; older browsers don't tell
    const steps = event.getCoalescedEvents?.() ?? [];
    for (const step of steps.length ? steps : [event]) {
      this.drawTo(this.locate(step, this.line.place));
    }
  }

  private end(event: PointerEvent): void {
    if (event.pointerId !== this.line?.pointerId) return;
    this.drawTo(this.line.end);
    this.line = undefined;
  }

  /** Rounds each corner: a curve leads from the middle of one step to the middle of the next. */
  private drawTo(point: Point): void {
    const { middle, end } = this.line!;
    const next = { x: (end.x + point.x) / 2, y: (end.y + point.y) / 2 };
    this.context.beginPath();
    this.context.moveTo(middle.x, middle.y);
    this.context.quadraticCurveTo(end.x, end.y, next.x, next.y);
    this.context.stroke();
    this.line!.middle = next;
    this.line!.end = point;
  }

  private locate({ clientX, clientY }: PointerEvent, place: DOMRect): Point {
    const scale = this.canvas.width / place.width;
    return { x: (clientX - place.left) * scale, y: (clientY - place.top) * scale };
  }
}

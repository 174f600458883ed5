const DOUBLE_TAP_MS = 350;
const CONTROLS = 'a, button, label, ion-button, ion-item, ion-segment-button';

const isShield = ({ target }: Event) => (target as Element).className === 'tap-shield';

/**
 * Shields the place of a tap once the control that it hit has gone, moved away or come to say something else.
 * Answers whether that may still happen before a second tap.
 */
function follow({ target, clientX, clientY, timeStamp }: PointerEvent): (now: number) => boolean {
  const tapped = (target as Element).closest(CONTROLS) ?? (target as Element);
  const text = tapped.textContent;
  const shield = document.createElement('i');
  shield.className = 'tap-shield';
  shield.style.translate = `${clientX}px ${clientY}px`;
  return now => {
    if (now - timeStamp > DOUBLE_TAP_MS || shield.isConnected) return false;
    if (tapped.contains(document.elementFromPoint(clientX, clientY)) && tapped.textContent === text) return true;
    document.body.append(shield);
    setTimeout(() => shield.remove(), DOUBLE_TAP_MS);
    return false;
  };
}

/** The second tap of a double tap was meant for what the first one hit, and for nothing that has taken its place. */
export function stopStraySecondTaps(): void {
  let lastTap = 0;
  let look = (_now: number) => false;
  // a shield that is there before the tap also shows a browser test that it has to wait
  const watch = (now: number): void => {
    if (look(now)) requestAnimationFrame(watch);
  };
  const stop = (event: Event): void => {
    if (!isShield(event)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const onAny = <Type extends keyof WindowEventMap>(type: Type, listener: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, listener, { capture: true });

  onAny('pointerup', event => {
    // a mouse may be let go outside the window
    if (!(event.target instanceof Element) || isShield(event)) return;
    lastTap = event.timeStamp;
    look = follow(event);
    requestAnimationFrame(watch);
  });
  // a busy device may have drawn nothing since the first tap
  onAny('pointerover', ({ timeStamp }) => look(timeStamp));
  // neither the focus nor an open menu is to feel it
  onAny('mousedown', stop);
  onAny('click', stop);
  // Ionic keeps all taps from a page until it has slid in, however long that takes
  const takeTaps = ({ target }: Event) => {
    const { style } = target as HTMLElement;
    setTimeout(() => style.removeProperty('pointer-events'), lastTap + DOUBLE_TAP_MS - performance.now());
  };
  document.addEventListener('ionViewWillEnter', takeTaps, true);
}

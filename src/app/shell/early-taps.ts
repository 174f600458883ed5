const DOUBLE_TAP_MS = 300;

/**
 * Ionic keeps taps from a page until it has slid in, since it may lie under the second tap of a double tap.
 * Once that can no longer come, the page can be used.
 */
export function takeTapsOfPagesThatSlideIn(): void {
  let lastTap = 0;
  document.addEventListener('click', ({ timeStamp }) => (lastTap = timeStamp), true);
  document.addEventListener(
    'ionViewWillEnter',
    ({ target }) => {
      const { style } = target as HTMLElement;
      setTimeout(() => style.removeProperty('pointer-events'), lastTap + DOUBLE_TAP_MS - performance.now());
    },
    true,
  );
}

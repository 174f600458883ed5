/** Awaited between the steps of long work, it lets a visible page react to the user every 10 ms. */
export function breather(): () => Promise<void> {
  let since = performance.now();
  return async () => {
    if (!document.hidden && performance.now() - since > 10) {
      await new Promise(resolve => setTimeout(resolve));
      since = performance.now();
    }
  };
}

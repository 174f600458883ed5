import { afterNextRender, ElementRef, inject } from '@angular/core';

/** What a page shows already is asked for again once the page is open: the reply has no part in how long that takes. */
export function onceOpen(ask: () => void): void {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  afterNextRender(() => {
    const opening = nativeElement.closest('.ion-page-invisible');
    if (opening) opening.addEventListener('ionViewDidEnter', ask, { once: true });
    else ask();
  });
}

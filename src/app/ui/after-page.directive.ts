import { afterNextRender, DestroyRef, Directive, inject, TemplateRef, ViewContainerRef } from '@angular/core';

/** Draws the long part of a page once the rest is there: in one go, both would keep the phone busy for too long. */
@Directive({ selector: '[afterPage]' })
export class AfterPageDirective {
  constructor() {
    const [place, part] = [inject(ViewContainerRef), inject<TemplateRef<unknown>>(TemplateRef)];
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const timer = setTimeout(() => place.createEmbeddedView(part).detectChanges());
      destroyRef.onDestroy(() => clearTimeout(timer));
    });
  }
}

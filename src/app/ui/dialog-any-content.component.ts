import { NgTemplateOutlet } from '@angular/common';
import { Component, input, type TemplateRef } from '@angular/core';

/** The body of a modal or sheet that holds the opener's own template and nothing else. */
@Component({
  selector: 'dialog-any-content',
  imports: [NgTemplateOutlet],
  template: `<ng-container
    [ngTemplateOutlet]="customTemplate()"
    [ngTemplateOutletContext]="customTemplateContext()"
  />`,
})
export class DialogAnyContentComponent {
  readonly customTemplate = input<TemplateRef<unknown> | null>();
  readonly customTemplateContext = input<Record<string, unknown> | null>(null);
}

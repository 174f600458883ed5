import { Directive, input, output } from '@angular/core';

/** Lets one click through at once and swallows those that follow it for a while. */
@Directive({ selector: '[debounceClick]', host: { '(click)': 'pass($event)' } })
export class DebounceClickDirective {
  /** Milliseconds. */
  readonly debounceTime = input(0);
  readonly onEvent = output<Event>();
  private handlingClick = false;

  protected pass(click: Event): void {
    click.preventDefault();
    if (this.handlingClick) return;
    this.handlingClick = true;
    setTimeout(() => (this.handlingClick = false), this.debounceTime());
    this.onEvent.emit(click);
  }
}

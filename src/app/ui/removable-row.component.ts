import { Component, ElementRef, inject, input, output } from '@angular/core';
import { RowIconComponent } from './row-icon.component';

/** An entry of a short list. The way to delete it comes with a swipe, and stands beside it where there is room. */
@Component({
  selector: 'removable-row',
  imports: [RowIconComponent],
  template: `
    <div><ng-content /></div>
    @if (removable()) {
      <button type="button" (click)="remove()" (blur)="close()"><row-icon name="delete" />Delete</button>
    }
  `,
  styles: `
    :host {
      display: flex;
      overflow-x: auto;
      scroll-snap-type: x mandatory;
      scrollbar-width: none;
    }
    div {
      display: grid;
      flex: 0 0 100%;
      align-content: center;
      box-sizing: border-box;
      min-height: 56px;
      padding: 10px 16px;
      overflow-wrap: anywhere;
      scroll-snap-align: start;
    }
    button {
      display: flex;
      flex: none;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: 2px;
      min-width: 88px;
      padding: 0 12px;
      border: 0;
      background: none;
      color: var(--app-mandatory);
      font: 650 0.8125rem var(--app-font);
      scroll-snap-align: end;

      &:focus-visible {
        outline-offset: -2px;
      }
    }
    row-icon {
      font-size: 1.375rem;
    }
    @container page (width > 560px) {
      div {
        flex: 1;
      }
    }
  `,
})
export class RemovableRowComponent {
  private readonly row = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly removable = input(true);
  readonly removed = output<void>();

  protected remove(): void {
    this.close();
    this.removed.emit();
  }

  /** Also once the focus has left what it had brought into view. */
  protected close(): void {
    this.row.scrollTo({ left: 0, behavior: 'smooth' });
  }
}

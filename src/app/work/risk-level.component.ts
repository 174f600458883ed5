import { Component, input } from '@angular/core';

const LEVELS = ['one', 'two', 'three', 'four', 'five'];

export const riskLevelStyle = (rating: number) => ({
  background: `var(--risk-level-${LEVELS[rating - 1]})`,
  color: rating === 5 ? '#fff' : '#17212b',
});

/** A rating from 1 to 5 in a circle of its colour. */
@Component({
  selector: 'app-risk-level',
  template: '<span [style]="style(rating())">{{ rating() }}</span>',
  styles: `
    span {
      display: grid;
      width: 2.5rem;
      height: 2.5rem;
      border-radius: 50%;
      font-size: 1.125rem;
      font-weight: 700;
      place-items: center;
    }
  `,
})
export class RiskLevelComponent {
  readonly rating = input.required<number>();
  protected readonly style = riskLevelStyle;
}

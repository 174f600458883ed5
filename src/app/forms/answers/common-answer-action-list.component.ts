import { Component, input } from '@angular/core';
import { ActionDetailComponent } from '../../bulletins/action-detail.component';
import type { Bulletin } from '../../bulletins/bulletin';

/** The corrective actions that were raised on the answer. */
@Component({
  selector: 'app-common-answer-action-list',
  imports: [ActionDetailComponent],
  template: `
    @if (bulletins()?.length) {
      @if (isSavedOffline()) {
        <p>Existing actions not available currently</p>
      } @else {
        <details>
          <summary>Existing Actions</summary>
          <ul>
            @for (bulletin of bulletins(); track $index) {
              <li><app-action-detail [bulletin]="bulletin" /></li>
            }
          </ul>
        </details>
      }
    }
  `,
  styleUrl: './answer-fold.scss',
  styles: `
    ul {
      overflow: hidden;
    }
    p {
      margin: 0;
      color: var(--app-muted);
    }
  `,
})
export class CommonAnswerActionListComponent {
  readonly bulletins = input<Bulletin[] | null>();
  readonly isSavedOffline = input<boolean | null>();
}

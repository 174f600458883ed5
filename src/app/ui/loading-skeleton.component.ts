import { Component } from '@angular/core';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';

/** The outline of a list that has not arrived yet. */
@Component({
  selector: 'loading-skeleton',
  imports: [IonSkeletonText],
  template: `
    <ion-skeleton-text animated class="heading" />
    @for (row of [1, 2]; track row) {
      <div>
        <ion-skeleton-text animated class="thumbnail" />
        <span>
          <ion-skeleton-text animated style="width: 80%" />
          <ion-skeleton-text animated style="width: 60%" />
        </span>
      </div>
    }
  `,
  host: { role: 'status', 'aria-label': 'Loading' },
  styles: `
    :host {
      display: grid;
      gap: 10px;
      padding: 16px;
    }
    ion-skeleton-text {
      --border-radius: 6px;
      height: 16px;
      margin: 0;
    }
    .heading {
      width: 80px;
    }
    div {
      display: flex;
      gap: 10px;
    }
    .thumbnail {
      --border-radius: 12px;
      width: 56px;
      height: 56px;
    }
    span {
      display: grid;
      flex: 1;
      align-content: center;
      gap: 10px;
    }
  `,
})
export class LoadingSkeletonComponent {}

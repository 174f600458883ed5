import { Component, inject, input } from '@angular/core';
import { AppStore } from '../store/app-store';
import { NoRowsComponent } from '../ui/no-rows.component';
import { ResourceActions } from './resource-actions';

/** What stands where a picker finds nothing in the library, which may have yet to arrive. */
@Component({
  selector: 'no-resources',
  imports: [NoRowsComponent],
  template: `
    <no-rows
      failure="The resources could not be loaded."
      [text]="text()"
      [isKnown]="isKnown()"
      [isLoading]="!loadFailed()"
      (retry)="load()"
    />
  `,
})
export class NoResourcesComponent {
  private readonly resourceActions = inject(ResourceActions);
  private readonly store = inject(AppStore);

  readonly text = input.required<string>();

  protected readonly isKnown = this.store.selectSignal(({ resourceState }) => !!resourceState.resourceList);
  protected readonly loadFailed = this.store.selectSignal(({ resourceState }) => resourceState.loadFailed);

  protected load(): void {
    this.resourceActions.loadResourceList(this.store.getState().organisationState!.organisationId);
  }
}

import { inject, Pipe, type PipeTransform } from '@angular/core';
import type { Resource } from '../library/resource';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';

const findByResourceId = findBy<Resource, 'resourceId'>('resourceId');

/** Impure, so that names appear when the library arrives after the page. */
@Pipe({ name: 'resourceName', pure: false })
export class ResourceNamePipe implements PipeTransform {
  private readonly resourceList = inject(AppStore).selectSignal(state => state.resourceState.resourceList);

  transform(resourceId: number | null | undefined): string {
    const resource = resourceId ? findByResourceId(this.resourceList(), resourceId) : undefined;
    return resource?.name ?? (this.resourceList() ? 'Unavailable' : '');
  }
}

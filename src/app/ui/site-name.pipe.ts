import { inject, Pipe, type PipeTransform } from '@angular/core';
import type { Site } from '../sites/site';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';

const findSite = findBy<Site, 'siteId'>('siteId');

/** Impure, so that the name appears when the sites arrive after the page. */
@Pipe({ name: 'siteName', pure: false })
export class SiteNamePipe implements PipeTransform {
  private readonly siteList = inject(AppStore).selectSignal(state => state.siteState.siteList);

  transform(siteId: number | string | null | undefined): string {
    return (siteId && findSite(this.siteList(), Number(siteId))?.name) || '';
  }
}

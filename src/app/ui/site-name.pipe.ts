import { inject, Pipe, type PipeTransform } from '@angular/core';
import type { NewSite, Site } from '../sites/site';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';

const findSite = findBy<Site, 'siteId'>('siteId');

/** What stands on the screen for a site, also for one to which nobody has given a name. */
export const siteNameOf = ({ name, siteId }: Pick<Site | NewSite, 'name' | 'siteId'>): string =>
  name.trim() || `Site ${siteId}`;

/** Impure, so that the name appears when the sites arrive after the page. */
@Pipe({ name: 'siteName', pure: false })
export class SiteNamePipe implements PipeTransform {
  private readonly siteList = inject(AppStore).selectSignal(state => state.siteState.siteList);

  transform(siteId: number | string | null | undefined): string {
    const site = siteId ? findSite(this.siteList(), Number(siteId)) : undefined;
    return site ? siteNameOf(site) : '';
  }
}

import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import { ResourceNamePipe } from './resource-name.pipe';
import { SiteNamePipe } from './site-name.pipe';
import { StaffNamePipe, StaffUserIdNamePipe } from './staff-name.pipe';

it('names people, sites and resources by their ids', () => {
  const staffList = [
    { staffId: 7, userId: 70, firstName: 'Maya', lastName: 'Reid' },
    { staffId: 8, userId: -1, firstName: 'Tāne' },
  ];
  holdState({
    staffState: { staffList },
    siteState: { siteList: [{ siteId: 12, name: 'Harbour Bridge' }] },
    resourceState: { resourceList: [{ resourceId: 1, name: 'Manual' }] },
  });
  TestBed.runInInjectionContext(() => {
    const staffName = new StaffNamePipe();
    expect([7, '7', 8, 9, null].map(id => staffName.transform(id))).toEqual(['Maya Reid', 'Maya Reid', 'Tāne', '', '']);
    const userName = new StaffUserIdNamePipe();
    expect([70, 71].map(id => userName.transform(id, 'by '))).toEqual(['by Maya Reid', '']);
    const siteName = new SiteNamePipe();
    expect([12, '12', 13, 0].map(id => siteName.transform(id))).toEqual(['Harbour Bridge', 'Harbour Bridge', '', '']);
    const resourceName = new ResourceNamePipe();
    expect([1, 2, null].map(id => resourceName.transform(id))).toEqual(['Manual', 'Unavailable', 'Unavailable']);
  });
});

import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import { ResourceNamePipe } from './resource-name.pipe';
import { StaffNamePipe, StaffUserIdNamePipe } from './staff-name.pipe';

it('names people and resources by their ids', () => {
  const staffList = [
    { staffId: 7, userId: 70, firstName: 'Maya', lastName: 'Reid' },
    { staffId: 8, userId: -1, firstName: 'Tāne' },
  ];
  const state = { staffState: { staffList }, resourceState: { resourceList: [{ resourceId: 1, name: 'Manual' }] } };
  holdState(state);
  TestBed.runInInjectionContext(() => {
    const staffName = new StaffNamePipe();
    expect([7, '7', 8, 9, null].map(id => staffName.transform(id))).toEqual(['Maya Reid', 'Maya Reid', 'Tāne', '', '']);
    const userName = new StaffUserIdNamePipe();
    expect([70, 71].map(id => userName.transform(id, 'by '))).toEqual(['by Maya Reid', '']);
    const resourceName = new ResourceNamePipe();
    expect([1, 2, null].map(id => resourceName.transform(id))).toEqual(['Manual', 'Unavailable', 'Unavailable']);
  });
});

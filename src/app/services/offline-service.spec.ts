import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import type { OrganisationDetails } from '../signin/organisation';
import { KeyValueStore } from './key-value-store';
import { OfflineServiceProvider } from './offline-service';

it('keeps the password for the customer catalogue apart from the organisation', async () => {
  const offlineService = TestBed.inject(OfflineServiceProvider);
  const details = {
    organisation: { organisationId: 12, drovexApiPassword: 'secret' },
    resourceCategories: [],
  } as unknown as OrganisationDetails;
  await offlineService.saveStaticOrganisationDetails(details);
  expect(await offlineService.getStaticOrganisationDetails()).toEqual(details);
  const stored = await TestBed.inject(KeyValueStore).get('staticOrganisationDetails');
  expect(JSON.stringify(stored)).not.toContain('secret');

  await offlineService.removeUserData();
  expect(await offlineService.getStaticOrganisationDetails()).toBeNull();
});

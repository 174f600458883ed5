import { inject } from '@angular/core';
import type { FormInstance } from '../../src/app/forms/engine/form';
import type { Resource } from '../../src/app/library/resource';
import { ResourceActions } from '../../src/app/library/resource-actions';
import type { Staff } from '../../src/app/people/staff';
import { StaffActions } from '../../src/app/people/staff-actions';
import type { Supplier } from '../../src/app/people/supplier';
import { SupplierActions } from '../../src/app/people/supplier-actions';
import { DashboardActions } from '../../src/app/reports/dashboard-actions';
import type { OrganisationDetails } from '../../src/app/signin/organisation';
import { AppStore } from '../../src/app/store/app-store';
import { lastNames, nameOf } from './people';

const foods = ['Chicken breast', 'Rice', 'Cooked prawns', 'Pumpkin soup', 'Salmon fillet', 'Beef stock', 'Custard'];
const hazards = [
  'Working at height',
  'Moving plant',
  'Silica dust from cutting concrete, brick or stone, and from dry sweeping afterwards',
  'Open excavation',
  'Overhead power lines',
];
const controls = ['Wear gloves', 'Edge protection in place', 'Spotter for reversing plant', 'Water suppression'];

/** An organisation as large as they come. */
export function fillStore(): void {
  const store = inject(AppStore);
  const staff = Array.from({ length: 2000 }, (_, index) => ({
    staffId: index + 1,
    firstName: nameOf(index).firstName,
    lastName: `${nameOf(index).lastName}${index < 100 ? '' : ` ${index + 1}`}`,
    position: index % 3 ? 'Riggers' : null,
    employer: index % 2 ? 'Site manager' : null,
  })) as Staff[];
  const suppliers = Array.from({ length: 40 }, (_, index) => ({
    supplierId: index + 1,
    name: `${lastNames[index % 10]} Supplies ${index + 1}`,
    address: index % 2 ? '4 Princes Street, Northcote Point' : null,
    supplierTypeName: 'Goods',
  })) as Supplier[];
  const sensors = [
    { sensorId: 'K30558', name: 'Blast chiller', organisationId: 1 },
    { sensorId: 'K30561', name: '', organisationId: 1 },
  ];
  const resources = [
    ...makeResources(1, ['Traffic management plan for the works between Onewa Road and the motorway'], 1, () => ({})),
    ...makeResources(2, foods, 3000, index => ({
      resourceCategoryName: ['Fridge', 'Freezer', 'Dry store'][index % 3],
    })),
    ...makeResources(3, hazards, 60, index => ({ activityTypeId: 1 + (index % 3) })),
    ...makeResources(4, controls, 3000, index => ({ activityTypeId: 1 + (index % 3) })),
  ];
  const activityTypes = [
    { activityTypeId: 1, name: 'Lifting', description: 'Cranes, hoists and everything that hangs from them.' },
    { activityTypeId: 2, name: 'Concrete work', description: '' },
  ];
  const organisationDetails = { organisation: { organisationId: 1 }, activityTypes } as OrganisationDetails;
  const formInstances = Array.from({ length: 30 }, (_, index) => ({
    formInstanceId: index + 1,
    localId: index + 1,
    formId: 1,
    formName: index % 2 ? 'Weekly clean' : 'Deep clean of the kitchen and everything in it',
    formCategory: 'Cleaning',
    answerDate: String(Date.now() - index * 86_400_000),
    lastModifiedByStaffId: index % 3 ? index + 1 : null,
  })) as FormInstance[];
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails } as { type: string });
  store.dispatch(inject(StaffActions).staffListLoaded(staff));
  store.dispatch(inject(SupplierActions).supplierListLoaded(suppliers));
  store.dispatch(inject(ResourceActions).resourceListLoaded(resources, resources));
  store.dispatch(inject(DashboardActions).sensorsLoaded(sensors));
  const list = { formInstances, periods: [], goneInstances: [], isCompact: true };
  store.dispatch({ type: 'FORM_INSTANCE_LIST_LOADED', ...list } as { type: string });
}

const makeResources = (
  resourceTypeId: number,
  names: string[],
  length: number,
  more: (index: number) => Partial<Resource>,
) =>
  Array.from({ length }, (_, index) => ({
    resourceId: resourceTypeId * 10_000 + index,
    resourceTypeId,
    resourceCategoryId: null,
    organisationId: 1,
    name: index < names.length ? names[index] : `${names[index % names.length]} ${index + 1}`,
    ...more(index),
  })).sort((one, other) => (one.name < other.name ? -1 : 1));

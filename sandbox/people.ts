import type { UnprocessedResource } from '../src/app/library/resource';
import { DEFAULT_SUPPLIER_TYPES, type Supplier } from '../src/app/people/supplier.ts';
import type { Staff } from '../src/app/people/staff';
import { type Calls, Refusal } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { newId } from './ids.ts';
import { makeLibrary } from './library.ts';
import { resourceType } from './library-sketches.ts';
import { completeWork } from './tasks.ts';
import type { World } from './world.ts';
import { accountHolders, nameOf, type StaffSketch, staffSketches, supplierSketches } from './people-sketches.ts';

const DAY = 24 * 3_600_000;
const LARGEST_ROSTER = 2000;
const LARGEST_REGISTER = 1000;

const fieldWorker = 3;
/** Administrators, managers, verifiers, team leaders and suppliers. */
const rolesThatEditStaff = [2, 4, 7, 12, 13];

export function makePeople(organisation: DemoOrganisation) {
  const library = makeLibrary(organisation);
  return { staffs: makeStaffs(organisation, library.resources), suppliers: makeSuppliers(organisation), ...library };
}

/** First those who have an account, then everybody else on the roster. PINs count up from 1001. */
function makeStaffs(organisation: DemoOrganisation, resources: UnprocessedResource[]): Staff[] {
  const { organisationId, firstId, edition, size, users, now } = organisation;
  const documents = resources.filter(({ resourceTypeId }) => resourceTypeId === resourceType.document);

  const makeStaff = (index: number, { name, isNew, supplier, ...sketch }: StaffSketch): Staff => {
    const [firstName, ...rest] = name.split(' ');
    const lastName = rest.join(' ');
    return {
      staffId: firstId + index,
      userId: -1,
      organisationId,
      firstName,
      lastName,
      initials: firstName[0] + lastName[0],
      pin: isNew ? null : String(1001 + index),
      signature: isNew ? null : signatureOf(name),
      address: null,
      phone: `+64 21 555 ${String(1000 + index)}`,
      email: null,
      roleId: fieldWorker,
      supplierId: supplier === undefined ? null : firstId + supplier,
      startDate: now - (isNew ? 2 : 90 + ((index * 37) % 900)) * DAY,
      staffTrainings: isNew
        ? []
        : documents.slice(0, 1 + (index % 3)).map(({ resourceId, name: resourceName }, place) => ({
            staffTrainingId: firstId + index * 3 + place,
            resourceId,
            resourceName,
            whenCreated: now - (10 + index + place) * DAY,
          })),
      avatarPath: null,
      engagementScore: null,
      ...sketch,
    };
  };

  const holders = users.map((user, index): Staff => {
    const { userId, firstName, lastName, email, phone, roleId, supplierId, avatarPath, engagementScore } = user;
    const name = `${firstName} ${lastName}`;
    const staff = makeStaff(index, { name, ...accountHolders[edition][roleId] });
    return { ...staff, userId, email, phone, roleId, supplierId, avatarPath, engagementScore };
  });
  const sketches = staffSketches[edition];
  const others = size === 'large' ? LARGEST_ROSTER - users.length : sketches.length;
  return [
    ...holders,
    ...Array.from({ length: others }, (_, index) => {
      const sketch = sketches[index % sketches.length];
      return makeStaff(users.length + index, index < sketches.length ? sketch : { ...sketch, name: nameOf(index) });
    }),
  ];
}

const signatureOf = (name: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 60"><text x="8" y="40" font-family="cursive" font-size="30" font-style="italic" fill="#123">${name}</text></svg>`,
  )}`;

function makeSuppliers({ organisationId, firstId, edition, size, now }: DemoOrganisation): Supplier[] {
  const sketches = supplierSketches[edition];
  const others = size === 'large' ? LARGEST_REGISTER - sketches.length : 0;
  const everybody = [
    ...sketches,
    ...Array.from({ length: others }, (_, index) => ({
      ...sketches[index % sketches.length],
      name: `${nameOf(index).split(' ').at(-1)} ${sketches[index % sketches.length].name.split(' ').at(-1)} ${index + 1}`,
    })),
  ];
  return everybody.map((sketch, index) => ({
    supplierId: firstId + index,
    email: `office@${sketch.name.toLowerCase().replaceAll(' ', '')}.example`,
    address: `${12 + index * 7} Rosebank Road, Avondale, Auckland`,
    phoneNumber: `+64 9 555 ${String(2000 + index)}`,
    fax: null,
    orderNotes: null,
    notes: null,
    deliveriesOnMonday: true,
    deliveriesOnTuesday: false,
    deliveriesOnWednesday: true,
    deliveriesOnThursday: false,
    deliveriesOnFriday: false,
    deliveriesOnSaturday: false,
    deliveriesOnSunday: false,
    organisationGroupId: null,
    organisationId,
    certificateNumber: null,
    expiryDate: sketch.certificateNumber ? now + (20 + index * 45) * DAY : null,
    expiryDateAsDate: null,
    exemptFromDUZ: false,
    approved: index % 5 !== 3,
    supplierTypeId: 1,
    supplierTypeName: 'Goods',
    resources: null,
    ...sketch,
  }));
}

function staffOf(world: World, organisationId: number, staffId: number): Staff {
  const staff = world.staffs.find(staff => staff.staffId === staffId && staff.organisationId === organisationId);
  if (!staff) throw new Refusal(404, 'Your organisation has no such person');
  return staff;
}

export const peopleCalls: Calls = {
  // trainings are sent only with a single person's details, for who asks for them
  'GET /api/staffs': ({ world, organisationId, query: { id, includeTrainingResources } }) =>
    world.staffs
      .filter(staff => staff.organisationId === organisationId && (!id || staff.staffId === Number(id)))
      .map(staff => (id && includeTrainingResources ? staff : { ...staff, staffTrainings: null })),

  'POST /api/staffs': ({ world, organisationId, user, body }) => {
    const sent = { ...(body as Staff), engagementObject: undefined };
    if (sent.staffId !== user.staffId && !rolesThatEditStaff.includes(user.roleId)) {
      throw new Refusal(403, 'You may not edit other people');
    }
    if (sent.staffId === -1) {
      const staff = { ...sent, staffId: newId() };
      world.staffs.push(staff);
      return staff;
    }
    const staff = staffOf(world, organisationId, sent.staffId);
    // a list without trainings leaves them as they are
    return Object.assign(staff, sent, { staffTrainings: sent.staffTrainings ?? staff.staffTrainings });
  },

  'POST /api/staffTrainings': call => {
    const { world, organisationId, body } = call;
    const { staffId, resourceId, sourceTypeId, sourceId } = body as Record<string, number>;
    const staff = staffOf(world, organisationId, staffId);
    const resource = world.resources.find(
      resource => resource.resourceId === resourceId && resource.organisationId === organisationId,
    );
    if (!resource) throw new Refusal(404, 'Your organisation has no such resource');
    const training = {
      staffTrainingId: newId(),
      resourceId: resource.resourceId,
      resourceName: resource.name,
      whenCreated: Date.now(),
    };
    staff.staffTrainings = [...(staff.staffTrainings ?? []), training];
    completeWork(call, { sourceTypeId, sourceId }, { resourceCompletedDate: training.whenCreated });
    return training;
  },

  'POST /api/staffTrainings/delete': ({ world, organisationId, body }) => {
    const { id } = body as { id: number };
    for (const staff of world.staffs.filter(staff => staff.organisationId === organisationId)) {
      staff.staffTrainings = staff.staffTrainings?.filter(({ staffTrainingId }) => staffTrainingId !== id) ?? null;
    }
  },

  'GET /api/suppliers': ({ world, organisationId, query: { id } }) =>
    world.suppliers
      .filter(supplier => supplier.organisationId === organisationId && (!id || supplier.supplierId === Number(id)))
      .sort((one, other) => (one.name ?? '').localeCompare(other.name ?? '')),

  'POST /api/suppliers': ({ world, organisationId, body }) => {
    const sent = body as Supplier;
    if (!sent.name) throw new Refusal(400, 'A supplier needs a name');
    const supplierTypeName =
      DEFAULT_SUPPLIER_TYPES.find(({ supplierTypeId }) => supplierTypeId === sent.supplierTypeId)?.name ?? null;
    const saved = { ...sent, supplierTypeName, expiryDate: sent.expiryDate && Number(sent.expiryDate) };
    if (sent.supplierId === -1) {
      const supplier = { ...saved, supplierId: newId(), organisationId };
      world.suppliers.push(supplier);
      return supplier;
    }
    const supplier = world.suppliers.find(
      supplier => supplier.supplierId === sent.supplierId && supplier.organisationId === organisationId,
    );
    if (!supplier) throw new Refusal(404, 'Your organisation has no such supplier');
    return Object.assign(supplier, saved);
  },
};

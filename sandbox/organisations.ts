import type { Organisation, OrganisationDetails } from '../src/app/signin/organisation';
import type { CheckedInUser, NewSite, Site, Visitor } from '../src/app/sites/site';
import { type Call, type Calls, Refusal } from './call.ts';
import { systemForms } from './demo-organisation.ts';
import { formCategoryLooks } from './form-sketches.ts';
import { systemFormId } from './forms.ts';
import { newId } from './ids.ts';
import { activityTypes, resourceCategories } from './library-sketches.ts';
import type { Sketch } from './organisation-sketches.ts';

const MINUTE = 60_000;
const rolesThatEditSites = [2, 4, 7, 12];

/** An organisation with its sites and today's visitors. */
export function makeOrganisation(sketch: Sketch, now: number) {
  const sites = sketch.sites.map((_, index) => siteRecord(sketch, index));
  return { organisations: [organisationRecord(sketch)], sites, visitors: sites.slice(0, 1).flatMap(visitorsOf(now)) };
}

/** A site's visitor register is kept by its public code. */
type RegisteredVisitor = Visitor & { siteCode: string | null };

const visitorsOf =
  (now: number) =>
  ({ siteCode }: Site): RegisteredVisitor[] => [
    {
      siteCode,
      name: 'Ola Lindqvist',
      phoneNumber: '+64 21 555 0188',
      whenVisited: now - 95 * MINUTE,
      whenDeparted: -1,
    },
    {
      siteCode,
      name: 'Arjun Mehta',
      phoneNumber: '+64 21 555 0102',
      whenVisited: now - 160 * MINUTE,
      whenDeparted: now - 40 * MINUTE,
    },
  ];

function organisationRecord({ organisationId, firstId, organisation }: Sketch): Organisation {
  return {
    organisationId,
    organisationGroupId: 500 + organisationId,
    // the demo's days are this machine's
    ianaTimezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    countryCode: 'NZ',
    country: 'new zealand',
    startOfWeekDay: 1,
    mobileHomePage: null,
    useCheckInFeature: false,
    checkInCheckOutFormId: systemFormId(firstId, systemForms.checkInCheckOut),
    forcePreStartOnCheckIn: false,
    useScheduledFormsInTeamMode: false,
    restrictSavedFormAccess: false,
    allowCompletedFormDuplication: true,
    showDistanceInMiles: false,
    allowSuppliersToAccessNewSites: true,
    hasSiteRegister: false,
    closedDates: '',
    staffPositions: '',
    groupStaffPositions: '',
    screenNudges: '',
    externalId: '',
    groupExternalId: '',
    drovexApiUsername: '',
    drovexApiPassword: '',
    ...organisation,
  };
}

function siteRecord({ organisationId, firstId, sites }: Sketch, index: number): Site {
  return {
    siteId: firstId + 300 + index,
    organisationId,
    category: '',
    phoneNumber: null,
    contactName: '',
    notes: '',
    entryNotes: null,
    projectManager: null,
    safetyManager: null,
    isActive: true,
    pin: null,
    latitude: null,
    longitude: null,
    scheduledStart: null,
    scheduledEnd: null,
    externalId: null,
    status: null,
    pinnedInitialFormIds: null,
    email: null,
    siteCode: null,
    allowedSupplierIds: '-1',
    firstAidLocation: null,
    assemblyArea: null,
    fireFightingEquipmentLocation: null,
    medicalCentreName: null,
    medicalCentreAddress: null,
    medicalCentrePhoneNumber: null,
    ...sites[index],
  };
}

const distinct = (names: string[]) => [...new Set(names)].sort();

const findSite = ({ world, organisationId }: Call, siteId: number) => {
  const site = world.sites.find(site => site.siteId === siteId && site.organisationId === organisationId);
  if (!site) {
    throw new Refusal(404, 'Your organisation has no such site');
  }
  return site;
};

export const organisationCalls: Calls = {
  'GET /api/organisations': ({ world, organisationId, query }): OrganisationDetails => {
    if (Number(query.id) !== organisationId) {
      throw new Refusal(403, 'You do not belong to this organisation');
    }
    const ours = <Item extends { organisationId?: number | null }>(items: Item[]) =>
      items.filter(item => item.organisationId === organisationId);
    const supplierTypes = new Map(ours(world.suppliers).map(type => [type.supplierTypeId!, type.supplierTypeName!]));
    return {
      organisation: {
        ...ours(world.organisations)[0],
        staffPositions: distinct(ours(world.staffs).flatMap(staff => staff.position?.split(/, ?/) ?? [])).join(),
      },
      formCategories: distinct(ours(world.forms).map(form => form.formCategory!)).map(name => ({
        name,
        ...formCategoryLooks[name],
      })),
      supplierTypes: [...supplierTypes].map(([supplierTypeId, name]) => ({ supplierTypeId, name })),
      resourceCategories: resourceCategories(world.edition),
      activityTypes: activityTypes(world.edition),
    };
  },

  'GET /api/sites': ({ world, organisationId }) => world.sites.filter(site => site.organisationId === organisationId),

  'POST /api/sites': call => {
    const { world, organisationId, user } = call;
    if (!rolesThatEditSites.includes(user.roleId)) {
      throw new Refusal(403, 'You may not edit sites');
    }
    const sent = { ...(call.body as Site | NewSite), distance: undefined, distanceMetres: undefined };
    if (!sent.name.trim()) {
      throw new Refusal(400, 'A site needs a name');
    }
    if (sent.siteId !== null) {
      return Object.assign(findSite(call, sent.siteId), sent);
    }
    const siteId = newId();
    const site: Site = { ...sent, siteId, organisationId, siteCode: `S${siteId}` };
    world.sites.push(site);
    return site;
  },

  'GET /api/sites/checkedInUsers': (call): CheckedInUser[] => {
    const { siteId } = findSite(call, Number(call.query.siteId));
    return call.world.formInstances
      .filter(instance => instance.initialFormId === systemForms.checkInCheckOut)
      .filter(instance => instance.siteId === siteId && !instance.isComplete)
      .flatMap(({ createdByStaffId, answers }) =>
        call.world.staffs
          .filter(({ staffId }) => staffId === createdByStaffId)
          .map(({ firstName, lastName, avatarPath }) => ({
            firstName,
            lastName,
            avatarPath,
            checkInTime: answers![0].answerNumeric!,
            checkInDistanceToSite: answers![1].answerNumeric ?? null,
          })),
      );
  },

  'GET /api/publicVisitors': ({ world, organisationId, query }) => {
    const isOurs = world.sites.some(site => site.siteCode === query.siteCode && site.organisationId === organisationId);
    return world.visitors.filter(
      visitor =>
        isOurs &&
        visitor.siteCode === query.siteCode &&
        visitor.whenVisited >= Number(query.start) &&
        visitor.whenVisited <= Number(query.end),
    );
  },
};

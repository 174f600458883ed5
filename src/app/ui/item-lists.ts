import type { Form } from '../forms/engine/form';
import type { UnprocessedResource } from '../library/resource';
import type { AppState } from '../store/app-state';
import { Configuration } from '../store/configuration';

/** What can be picked: any record with a name. */
export interface NamedItem {
  name: string;
  description?: string | null;
}

interface ItemList {
  title: string;
  /** The entries, null until they are known; a list without this one takes those that its caller passes. */
  find?(state: AppState, filterType?: number): NamedItem[] | null;
  /** What stands on a row. */
  describe(item: NamedItem): string;
  /** What the caller gets. */
  pick(item: NamedItem): unknown;
}

export type ItemListType = 'snippetResources' | 'resource' | 'adhocForms' | 'staff' | 'maintenance';

const nameOnly = ({ name }: NamedItem) => name;
const nameAndDescription = ({ name, description }: NamedItem) => (description ? `${name} - ${description}` : name);
const itself = (item: NamedItem) => item;

/** The kinds of list that a user picks an item from. */
export const itemLists: Record<ItemListType, ItemList> = {
  snippetResources: {
    title: 'Reasons/Snippets',
    find: ({ resourceState }, formTypeId) =>
      resourceState.unProcessedResourceList?.filter(
        resource =>
          resource.resourceTypeId === Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID &&
          (!formTypeId || isMeantFor(resource, formTypeId)),
      ) ?? null,
    describe: nameAndDescription,
    pick: nameAndDescription,
  },
  resource: {
    title: 'Resources',
    find: ({ resourceState }) =>
      resourceState.unProcessedResourceList?.filter(
        ({ resourceTypeId }) => resourceTypeId === Configuration.DOCUMENT_RESOURCE_RESOURCE_TYPE_ID,
      ) ?? null,
    describe: nameAndDescription,
    pick: itself,
  },
  adhocForms: { title: 'Adhoc Forms', find: findAdhocForms, describe: nameOnly, pick: itself },
  staff: {
    title: 'Assign To',
    find: ({ staffState }) =>
      staffState.staffList?.map(staff => ({
        ...staff,
        name: `${staff.firstName ?? ''} ${staff.lastName ?? ''}`,
      })) ?? null,
    describe: nameOnly,
    pick: itself,
  },
  maintenance: { title: 'Equipment', describe: nameOnly, pick: itself },
};

function isMeantFor({ formTypeIds }: UnprocessedResource, formTypeId: number): boolean {
  const ids = typeof formTypeIds === 'string' ? formTypeIds.split('|').map(Number) : formTypeIds;
  return !!ids?.includes(formTypeId);
}

/** The newest version of each form that is filled in when somebody wants to, without the forms that have a page of their own. */
function findAdhocForms({ formState, globalConstant }: AppState): Form[] | null {
  if (!formState.availableForms) return null;
  const newest = new Map<number, Form>();
  for (const form of formState.availableForms) {
    const isScheduledOnly = (form.formFrequencyId ?? 0) > 0 && !form.isAdHoc;
    const hasOwnPage =
      form.initialFormId === globalConstant?.checkInCheckOutInitialFormId ||
      form.initialFormId === globalConstant?.hazardBoardInitialFormId ||
      form.formCategory === 'Visitor Register';
    if (isScheduledOnly || hasOwnPage) continue;
    const known = newest.get(form.initialFormId);
    if (!known || (form.version ?? 0) > (known.version ?? 0)) newest.set(form.initialFormId, form);
  }
  return [...newest.values()].sort((one, other) => one.initialFormId - other.initialFormId);
}

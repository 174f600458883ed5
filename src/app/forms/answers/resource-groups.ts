import type { Resource } from '../../library/resource';
import type { ActivityType } from '../../signin/organisation';
import { compareNames } from '../../store/compare-names';
import { groupBy } from '../../store/group-by';

export interface ResourceGroup<Item = Resource> {
  name: string;
  /** Of the activity type, if that made the group. */
  description?: string;
  resources: Item[];
}

type Grouped = Pick<Resource, 'name' | 'activityTypeId' | 'resourceCategoryName'>;

/** By activity type, and what has none by category. */
export function groupResource<Item extends Grouped>(
  resources: readonly Item[],
  activityTypes: readonly ActivityType[] | null,
): ResourceGroup<Item>[] {
  const types = new Map(activityTypes?.map(type => [type.activityTypeId, type]));
  const withType = resources.filter(({ activityTypeId }) => activityTypeId);
  const groups = [...groupBy(withType, ({ activityTypeId }) => activityTypeId!)].map(([id, members]) => {
    const { name = String(id), description } = types.get(id) ?? {};
    return { name, description, resources: members };
  });
  const others = resources.filter(resource => !resource.activityTypeId && resource.resourceCategoryName);
  for (const [name, members] of groupBy(others, ({ resourceCategoryName }) => resourceCategoryName!)) {
    const namesake = groups.find(group => group.name === name);
    if (namesake) namesake.resources = [...namesake.resources, ...members].sort(compareNames);
    else groups.push({ name, description: undefined, resources: members });
  }
  return groups;
}

import { Configuration } from '../store/configuration';
import type { Resource, UnprocessedResource } from './resource';

/** The library by name, with a record for each category of a resource; one that was split before stays as it is. */
export const splitCategories = (received: readonly UnprocessedResource[]): Resource[] =>
  received.toSorted((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0)).flatMap(oneForEachCategory);

/** The same library with one record for each resource, as the server sends it. */
export function joinCategories(resources: readonly Resource[]): UnprocessedResource[] {
  const joined = new Map<number, UnprocessedResource>();
  for (const resource of resources) {
    const former = joined.get(resource.resourceId);
    joined.set(
      resource.resourceId,
      former
        ? {
            ...former,
            resourceCategoryId: `${former.resourceCategoryId}|${resource.resourceCategoryId}`,
            resourceCategoryName: `${former.resourceCategoryName}, ${resource.resourceCategoryName}`,
          }
        : resource,
    );
  }
  return [...joined.values()];
}

function oneForEachCategory(received: UnprocessedResource): Resource[] {
  const resource = withFormTypes(received);
  const { resourceCategoryId: categories, resourceCategoryName } = received;
  if (typeof categories !== 'string') return [{ ...resource, resourceCategoryId: categories }];
  const ids = categories.split('|').map(Number);
  if (ids.length === 1) return [{ ...resource, resourceCategoryId: ids[0] }];
  const names = (resourceCategoryName ?? '').split(',');
  return ids.map((resourceCategoryId, index) => ({
    ...resource,
    resourceCategoryId,
    resourceCategoryName: names[index]?.trim() ?? null,
  }));
}

function withFormTypes(resource: UnprocessedResource): UnprocessedResource {
  const { formTypeIds, resourceTypeId } = resource;
  return resourceTypeId === Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID && typeof formTypeIds === 'string'
    ? { ...resource, formTypeIds: formTypeIds.split('|').map(Number) }
    : resource;
}

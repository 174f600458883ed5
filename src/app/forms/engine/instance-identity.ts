import type { FormAndInstance, FormInstance } from './form';

/** What tells one filling of a form from another: an instance itself, or a form that is open with it. */
export type Identity = Pick<
  Partial<FormInstance> | FormAndInstance,
  'formInstanceId' | 'localId' | 'whenCreatedInMobile'
>;

const HIGHEST_DRAWN_ID = 10_001;
const SECOND = 1000;

/** Whether a moment of this device and the server's copy are one: a server may keep whole seconds. */
export const isSameStamp = (one: number, other: number): boolean =>
  one % SECOND && other % SECOND ? one === other : Math.abs(one - other) < SECOND;

/**
 * The server's ids decide where both have one. A local id names an instance only on its own device, and lists bring
 * those of other devices: two instances that share one by chance were still created at different moments.
 */
export function isSameInstance(one: Identity, other: Identity): boolean {
  if (one.formInstanceId && other.formInstanceId) return one.formInstanceId === other.formInstanceId;
  return (
    !!one.localId &&
    one.localId === other.localId &&
    (!one.whenCreatedInMobile ||
      !other.whenCreatedInMobile ||
      isSameStamp(one.whenCreatedInMobile, other.whenCreatedInMobile))
  );
}

class InstanceIndex<Instance extends Identity> {
  private readonly byServerId = new Map<number, Instance>();
  private readonly byLocalId = new Map<number, Instance[]>();

  constructor(instances: readonly Instance[]) {
    for (const instance of instances) {
      const { formInstanceId, localId } = instance;
      if (formInstanceId && !this.byServerId.has(formInstanceId)) this.byServerId.set(formInstanceId, instance);
      if (!localId) continue;
      const namesakes = this.byLocalId.get(localId);
      if (namesakes) namesakes.push(instance);
      else this.byLocalId.set(localId, [instance]);
    }
  }

  find(instance: Identity): Instance | undefined {
    return (
      this.byServerId.get(instance.formInstanceId ?? 0) ??
      this.byLocalId.get(instance.localId ?? 0)?.find(namesake => isSameInstance(namesake, instance))
    );
  }

  /** Forms are opened by either id. */
  hasId(id: number): boolean {
    return this.byLocalId.has(id) || this.byServerId.has(id);
  }
}

const indexes = new WeakMap<readonly Identity[], InstanceIndex<Identity>>();

function indexOf<Instance extends Identity>(instances: readonly Instance[]): InstanceIndex<Instance> {
  let index = indexes.get(instances);
  if (!index) {
    index = new InstanceIndex(instances);
    indexes.set(instances, index);
  }
  return index as InstanceIndex<Instance>;
}

/** The list's record of the same instance. */
export function findInstance<Instance extends Identity>(
  instances: readonly Instance[] | null,
  instance: Identity,
): Instance | undefined {
  return instances ? indexOf(instances).find(instance) : undefined;
}

/** By the server's id, else by its id on this device: lists bring those of other devices, too. */
export const findById = (instances: readonly FormInstance[], id: number): FormInstance | undefined =>
  instances.find(({ formInstanceId }) => formInstanceId === id) ?? instances.find(({ localId }) => localId === id);

/** The held instances that were not loaded again, then the loaded ones, each once. */
export function mergeInstances(held: readonly FormInstance[], loaded: readonly FormInstance[]): FormInstance[] {
  const index = indexOf(loaded);
  return [
    ...held.filter(instance => !index.find(instance)),
    ...loaded.filter(instance => (index.find(instance) ?? instance) === instance),
  ];
}

/** The same for a list that was asked for some time ago, without those that are gone; without news, the held list. */
export function renewInstances(
  held: FormInstance[],
  loaded: readonly FormInstance[],
  gone: readonly FormInstance[] = [],
): FormInstance[] {
  const left = held.filter(instance => instance.isSavedOffline || !findInstance(gone, instance));
  const renewed = loaded.map(instance => newerInstance(findInstance(held, instance), instance));
  const hasNews = left.length < held.length || renewed.some(instance => findInstance(held, instance) !== instance);
  return hasNews ? mergeInstances(left, renewed) : held;
}

/** What was saved while an instance was loaded is newer, and long lists bring no answers. */
export function newerInstance(known: FormInstance | undefined, loaded: FormInstance): FormInstance {
  const age = (known?.whenLastModified ?? 0) - (loaded.whenLastModified ?? 0);
  if (known && age > 0 && !loaded.isSavedOffline) return known;
  return known?.answers && !loaded.answers && !age ? { ...loaded, answers: known.answers } : loaded;
}

/**
 * The list with the instance in the place of its former record, or at the end. One that has joined a colleague's was
 * there twice.
 */
export function putInstance(instances: readonly FormInstance[], instance: FormInstance): FormInstance[] {
  if (!findInstance(instances, instance)) return [...instances, instance];
  const place = instances.findIndex(held => isSameInstance(held, instance));
  return instances.flatMap((held, index) => {
    if (index === place) return instance;
    return isSameInstance(held, instance) ? [] : held;
  });
}

/** The newest instance of a site's pinned form takes the place of the former one. */
export function putPinnedInstance(pinned: FormInstance[], instance: FormInstance): FormInstance[] {
  if (!instance.pinnedInstance) return pinned;
  return pinned.map(held =>
    held.initialFormId === instance.initialFormId && held.siteId === instance.siteId
      ? { ...instance, formTypeColour: instance.formTypeColour || held.formTypeColour }
      : held,
  );
}

/** A local id that no instance of the lists has, nor the server's id of one: a new server begins with low ones. */
export function freeLocalId(...lists: (readonly Identity[] | null)[]): number {
  const isTaken = (localId: number) => lists.some(list => list && indexOf(list).hasId(localId));
  let localId = Math.ceil(Math.random() * HIGHEST_DRAWN_ID) || 1;
  while (isTaken(localId)) localId += 1;
  return localId;
}

/** By the server's clock, or while the instance waits on the device by the device's. */
const lastChange = (instance: FormInstance) =>
  (instance.isSavedOffline
    ? (instance.whenLastModifiedInMobile ?? instance.whenCreatedInMobile)
    : instance.whenLastModified) ?? 0;

/** The newest first. */
export const byLastChange = (one: FormInstance, other: FormInstance) => lastChange(other) - lastChange(one);

export const newest = (instances: readonly FormInstance[]) =>
  instances.reduce<FormInstance | null>(
    (latest, instance) => (latest && lastChange(latest) >= lastChange(instance) ? latest : instance),
    null,
  );

export type Edition = 'kelvo' | 'ostrel';

/** The edition that runs on this device. The server tells its own by the product code of its constants. */
export function editionOf({ appName }: { appName: string | null }): Edition {
  return appName?.toLowerCase().includes('ostrel') ? 'ostrel' : 'kelvo';
}

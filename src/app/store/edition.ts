export type Edition = 'kelvo' | 'ostrel';

/** The edition that runs on this device. The product code of the server's constants only says where the day begins. */
export function editionOf({ appName }: { appName: string | null }): Edition {
  return appName?.toLowerCase().includes('ostrel') ? 'ostrel' : 'kelvo';
}

import { Logger, LogLevel } from '../../services/logger';
import type { DeviceDetails, NetworkConnectionType } from '../../store/app-actions';
import type { AuditEntry, FormInstance } from './form';

/** One line for the save history of an instance. */
export function createAuditEntry(
  instance: FormInstance | null,
  device: DeviceDetails | null,
  network: NetworkConnectionType | null,
  fromOffline: boolean,
): AuditEntry {
  return {
    whenSent: Date.now(),
    answerCount: instance?.answers?.length,
    deviceId: device?.deviceId ?? '',
    fromOffline,
    platform: device?.platform ?? '',
    model: device?.model ?? '',
    network: network || 'unknown',
  };
}

export const withAuditEntry = (instance: FormInstance, entry: AuditEntry): FormInstance => ({
  ...instance,
  saveHistory: JSON.stringify([...readHistory(instance), entry]),
});

/** One that cannot be read begins anew. */
export function readHistory({ saveHistory }: FormInstance): AuditEntry[] {
  try {
    return JSON.parse(saveHistory || '[]');
  } catch (error) {
    Logger.log(LogLevel.ERROR, 'audit-entry', 'readHistory', 'error parsing saveHistory', error);
    return [];
  }
}

/** The device that sent the form as it was signed last. */
export const signedOn = (instance: FormInstance): string | undefined =>
  readHistory(instance).find(({ whenSent }) => whenSent >= (instance.whenLastModifiedInMobile ?? 0))?.deviceId;

import { type Plugin, type PluginListenerHandle, registerPlugin } from '@capacitor/core';

/** What a link says, under the names of its query. */
export interface DeepLinkRecord {
  /** The whole link. */
  link: string;
  deep_link_sub1?: string | null;
  deep_link_sub3?: string | null;
  deep_link_sub10?: string | null;
}

export interface DeepLinkResult {
  /** "NOT_FOUND" and "ERROR" mark a link that could not be resolved. */
  status?: string;
  deepLink?: DeepLinkRecord | null;
}

/**
 * The service that resolves links, also the one that led to the installation of the app.
 * Only a build with the native half of such a service has it.
 */
interface InstallAttributionPlugin extends Plugin {
  start(options: {
    devKey: string;
    appId: string;
    debug: boolean;
    deepLinkCallbacks: boolean;
    openAttributionCallbacks: boolean;
    conversionCallbacks: boolean;
  }): Promise<void>;
  addListener(eventName: 'deepLink', listener: (result: DeepLinkResult) => void): Promise<PluginListenerHandle>;
}

export const InstallAttribution = registerPlugin<InstallAttributionPlugin>('InstallAttribution');

import type { ConnectionStatus, NetworkPlugin } from '@capacitor/network';
import { install, type Native, notify } from './android-bridge.ts';
import { change, type Circumstances, circumstances } from './circumstances.ts';

const status = (): ConnectionStatus => ({
  connected: circumstances.connectionType !== 'none',
  connectionType: circumstances.connectionType,
});

const network: Native<NetworkPlugin> = { getStatus: status };
install('Network', network);

export function connect(connectionType: Circumstances['connectionType']): void {
  change({ connectionType });
  notify('Network', 'networkStatusChange', status());
}

/** The app's own files lie on the phone; whatever else the page asks for comes over the network. */
function isCutOff(address: string | URL): boolean {
  const { origin, pathname } = new URL(address, location.href);
  const isOwnFile = origin === location.origin && !/^\/(api|au|uploads|\w+\.googleapis\.com)\//.test(pathname);
  return circumstances.connectionType === 'none' && !isOwnFile;
}

const fetchOnline = window.fetch;
window.fetch = async (request, options) => {
  if (isCutOff(request instanceof Request ? request.url : request)) {
    throw new TypeError('Failed to fetch');
  }
  return fetchOnline(request, options);
};

const open = XMLHttpRequest.prototype.open as (method: string, address: string | URL, ...rest: unknown[]) => void;
XMLHttpRequest.prototype.open = function (method: string, address: string | URL, ...rest: unknown[]) {
  // browsers refuse to connect to this port
  open.call(this, method, isCutOff(address) ? 'https://localhost:1' : address, ...rest);
};

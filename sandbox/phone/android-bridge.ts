/** A call of one of the app's plugins, as Capacitor sends it to the native side. */
interface Message {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: Record<string, unknown>;
}

/** The native half of a plugin: its methods by name. Each gets the call's options and the id of its callback. */
type Methods = Record<string, (options: never, callbackId: string) => unknown>;

/** Checks a native half against the interface that the app sees. */
export type Native<Plugin> = {
  [Method in Exclude<keyof Plugin, 'addListener' | 'removeAllListeners'>]: Plugin[Method] extends (
    ...options: infer Options
  ) => infer Result
    ? (options: Options[0] & object, callbackId: string) => Result | Awaited<Result>
    : never;
};

declare global {
  interface Window {
    androidBridge: { postMessage(message: string): void; onmessage?(event: { data: string }): void };
    WEBVIEW_SERVER_URL: string;
    Capacitor: {
      PluginHeaders: unknown[];
      Plugins: Record<string, { addListener(eventName: string, callback: () => void): unknown }>;
      addListener(pluginId: string, eventName: string, callback: () => void): unknown;
      nativePromise(pluginId: string, methodName: string, options: object): Promise<unknown>;
      convertFileSrc(path: string): string;
      triggerEvent(name: string, target: 'document' | 'window'): void;
    };
  }
}

/** A refusal as a plugin reports it, with the code by which the app tells it from others. */
export class NativeError extends Error {
  readonly code?: string;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

/** What a method answers that calls back later, through `answer`. */
export const later = Symbol('later');

const plugins: Record<string, Methods> = {};
const listeners = new Map<string, { pluginId: string; eventName: unknown }>();
/** Events that the app must not miss, such as the tap that opened it: kept until somebody listens. */
let kept: { pluginId: string; eventName: string; data: object }[] = [];

/** Methods named in `callbacks` take a callback and call it more than once. */
export function install(pluginId: string, methods: Methods, callbacks: string[] = []): void {
  plugins[pluginId] = methods;
  // before the app registers its plugins, Capacitor itself looks here to learn whether the back button is handled
  const { addListener } = window.Capacitor;
  window.Capacitor.Plugins = {
    ...window.Capacitor.Plugins,
    [pluginId]: { addListener: (eventName, callback) => addListener(pluginId, eventName, callback) },
  };
  window.Capacitor.PluginHeaders = [
    ...(window.Capacitor.PluginHeaders ?? []),
    {
      name: pluginId,
      methods: [
        { name: 'addListener' },
        { name: 'removeListener' },
        { name: 'removeAllListeners', rtype: 'promise' },
        ...Object.keys(methods).map(name => ({ name, rtype: callbacks.includes(name) ? 'callback' : 'promise' })),
      ],
    },
  ];
}

/** Tells those who listen to an event of a plugin. */
export function notify(pluginId: string, eventName: string, data: object = {}): void {
  for (const [callbackId, listener] of listeners) {
    if (listener.pluginId === pluginId && listener.eventName === eventName) {
      answer(callbackId, data);
    }
  }
}

/** The same for an event that waits when nobody listens yet. */
export function notifyOrKeep(pluginId: string, eventName: string, data: object): void {
  if (hasListeners(pluginId, eventName)) notify(pluginId, eventName, data);
  else kept.push({ pluginId, eventName, data });
}

export const hasListeners = (pluginId: string, eventName: string): boolean =>
  [...listeners.values()].some(listener => listener.pluginId === pluginId && listener.eventName === eventName);

/** Calls a callback that stays open. */
export function answer(callbackId: string, data: unknown): void {
  send({ callbackId, success: true, save: true, data });
}

function send(result: object): void {
  window.androidBridge.onmessage!({ data: JSON.stringify(result) });
}

async function receive({ callbackId, pluginId, methodName, options }: Message): Promise<void> {
  switch (methodName) {
    case 'addListener':
      listeners.set(callbackId, { pluginId, eventName: options['eventName'] });
      deliverKept(pluginId, options['eventName'] as string);
      return;
    case 'removeListener':
      listeners.delete(options['callbackId'] as string);
      return;
    case 'removeAllListeners':
      listeners.forEach((listener, id) => listener.pluginId === pluginId && listeners.delete(id));
      return send({ callbackId, success: true });
  }
  try {
    const data = await plugins[pluginId][methodName](options as never, callbackId);
    if (data !== later) {
      send({ callbackId, success: true, data });
    }
  } catch (error) {
    const code = error instanceof NativeError ? error.code : undefined;
    send({ callbackId, success: false, error: { message: (error as Error).message, code } });
  }
}

function deliverKept(pluginId: string, eventName: string): void {
  const awaited = kept.filter(event => event.pluginId === pluginId && event.eventName === eventName);
  kept = kept.filter(event => !awaited.includes(event));
  awaited.forEach(({ data }) => notify(pluginId, eventName, data));
}

window.WEBVIEW_SERVER_URL = location.origin;
window.androidBridge = { postMessage: message => void receive(JSON.parse(message)) };

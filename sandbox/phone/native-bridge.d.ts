// Capacitor's own half of the bridge, which every Android app loads before its page. The sandbox serves it from the
// package of the Android runtime; it turns the calls of the plugins into messages to `window.androidBridge`.
export {};

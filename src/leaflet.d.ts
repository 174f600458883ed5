/** The package's module build, whose types it leaves out. */
declare module 'leaflet/dist/leaflet-src.esm.js' {
  export * from 'leaflet';
}

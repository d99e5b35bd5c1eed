/** Where the local service stands in for the map services. */
const local = '/api/maps';

/**
 * The addresses of the map services, each a setting of the build. "{s}" stands for the number of a tile host,
 * 1 to 4.
 */
export const mapServices = {
  tiles: setting(import.meta.env.VITE_MAP_TILES, local),
  /** The script of the map that wants a key. */
  glScript: setting(import.meta.env.VITE_MAP_GL_SCRIPT, `${local}/gljs`),
  staticMap: setting(import.meta.env.VITE_MAP_STATIC, local),
  bigDataCloud: setting(import.meta.env.VITE_BIG_DATA_CLOUD, local),
  nominatim: setting(import.meta.env.VITE_NOMINATIM, local),
  amapPage: setting(import.meta.env.VITE_AMAP_PAGE, `${local}/pages`),
  appleMapsPage: setting(import.meta.env.VITE_APPLE_MAPS_PAGE, `${local}/pages`),
  googleMapsPage: setting(import.meta.env.VITE_GOOGLE_MAPS_PAGE, `${local}/pages`),
  /** The key in use until the service gives one. */
  key: setting(import.meta.env.VITE_MAP_KEY, '').trim(),
};

/** Four hosts share the work of drawing tiles. Leaflet fills the places in braces. */
export const tilePath = '/appmaptile?lang=zh_cn&size=1&scale=1&style=8&x={x}&y={y}&z={z}';

function setting(value: unknown, otherwise: string): string {
  return typeof value === 'string' ? value : otherwise;
}

import { clamp } from '@/base';
import { ChinaCoord, decimalText } from './ChinaCoord';
import { mapServices, tilePath } from './mapServices';

const tileZoom = 16;
const tilesPerAxis = 2 ** tileZoom;

/** A picture of the place with a marker in its middle, 220 × 100 in CSS pixels. */
export function staticMapUrl(lat: number, lng: number, key: string, pixelRatio: number): string {
  const at = ChinaCoord.wgs84ToGcj02(lat, lng).map(decimalText).join(',');
  const ratio = clamp(pixelRatio, 1, 3);
  const width = clamp(Math.round(ratio * 220), 220, 800);
  const height = clamp(Math.round(ratio * 100), 100, 600);
  const query = [
    `center=${at}`,
    'zoom=17',
    `size=${width}*${height}`,
    'maptype=roadmap',
    'scale=2',
    `markers=size:large|color:0x07C160|${at}`,
    `key=${encodeURIComponent(key)}`,
  ];
  return `${mapServices.staticMap}/ws/staticmap/v2/?${query.join('&')}`;
}

/** The map tile on which the place lies. */
export function tileUrl(lat: number, lng: number): string {
  const [mapLat, mapLng] = ChinaCoord.wgs84ToGcj02(lat, lng);
  const phi = (mapLat * Math.PI) / 180;
  const x = tileAt((mapLng + 180) / 360);
  const y = tileAt((1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2);
  const values: Record<string, number> = { s: (x % 4) + 1, x, y, z: tileZoom };
  return (mapServices.tiles + tilePath).replace(/\{(\w)\}/g, (_, name) => String(values[name]));
}

function tileAt(share: number): number {
  return clamp(Math.floor(share * tilesPerAxis), 0, tilesPerAxis - 1);
}

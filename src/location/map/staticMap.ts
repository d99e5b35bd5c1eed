import { clamp } from '@/base';
import { ChinaCoord, decimalText } from './ChinaCoord';
import { mapServices, tilePath } from './mapServices';

const tileZoom = 16;
const tilesPerAxis = 2 ** tileZoom;
const tilePx = 256;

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

interface Tile {
  url: string;
  /** Of its upper left corner, in px from the place. */
  left: number;
  top: number;
}

/** The map tiles that a box of the given size shows when the place is in its middle. The place's own comes first. */
export function tilesAround(lat: number, lng: number, width: number, height: number): Tile[] {
  const [mapLat, mapLng] = ChinaCoord.wgs84ToGcj02(lat, lng);
  const phi = (mapLat * Math.PI) / 180;
  const x = tileAt((mapLng + 180) / 360);
  const y = tileAt((1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2);
  const columns = reached(x, width);
  return reached(y, height).flatMap((row) =>
    columns.map((column) => ({
      url: tileUrl(column, row),
      left: Math.round((column - x) * tilePx),
      top: Math.round((row - y) * tilePx),
    })),
  );
}

/** The tile that the point lies on, and the neighbour that the box reaches, if any. */
function reached(at: number, boxPx: number): number[] {
  const own = Math.floor(at);
  const half = boxPx / 2 / tilePx;
  const other = [Math.floor(at - half), Math.floor(at + half)].filter(
    (tile) => tile !== own && tile >= 0 && tile < tilesPerAxis,
  );
  return [own, ...other];
}

function tileUrl(x: number, y: number): string {
  const values: Record<string, number> = { s: (x % 4) + 1, x, y, z: tileZoom };
  return (mapServices.tiles + tilePath).replace(/\{(\w)\}/g, (_, name) => String(values[name]));
}

/** Counted in tiles from the edge of the world. */
function tileAt(share: number): number {
  return clamp(share * tilesPerAxis, 0, tilesPerAxis - 0.001);
}

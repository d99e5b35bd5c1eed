import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import type { Context, Hono } from 'hono';
import { html, raw } from 'hono/html';
import { Refusal } from '../Service';
import { drawMap } from './drawMap';
import { degreesIn } from './places';
import { toMapCoordinates } from './toMapCoordinates';
import { metresBetween, placesAround, type Spot, spotAt, streetName } from './town';

/** Height by width. The work of drawing grows much faster than the height. */
const tallestShape = 3;

/** Stands in for the map services of others: their tiles, pictures, scripts, words for a point, and pages. */
export function addOutsideMaps(app: Hono): void {
  const folder = '/api/maps';

  app.get(`${folder}/appmaptile`, (c) => {
    const [x, y, zoom] = ['x', 'y', 'z'].map((name) => Number(c.req.query(name)));
    const isOnMap = (at?: number) => Number.isInteger(at) && at! >= 0 && at! < 2 ** zoom!;
    if (!Number.isInteger(zoom) || zoom! < 3 || zoom! > 18 || !isOnMap(x) || !isOnMap(y))
      return c.text('', 400);
    const size = 2 ** (16 - zoom!);
    return picture(c, drawMap({ x: x! * size, y: y! * size }, zoom!, { width: 256, height: 256 }));
  });

  app.get(`${folder}/ws/staticmap/v2/`, (c) => {
    const [, lat, lng] = /^(-?[\d.]+),(-?[\d.]+)$/.exec(c.req.query('center') ?? '') ?? [];
    const [, width, height] = /^(\d{2,3})\*(\d{2,3})$/.exec(c.req.query('size') ?? '') ?? [];
    if (!lat || !lng || !width || !height || !c.req.query('key')) return c.text('', 400);
    const at = spotAt(...pointIn({ lat, lng }));
    // A drawing has no pixels: a phone with many of them shows it as large as any other.
    const shape = Math.min(Number(height) / Math.max(1, Number(width)), tallestShape);
    return picture(c, markedMap(at, 280, 280 * shape));
  });

  app.get(`${folder}/gljs`, async (c) => {
    const leaflet = createRequire(import.meta.url).resolve('leaflet/dist/leaflet.js');
    const css = await readFile(leaflet.replace(/js$/, 'css'), 'utf8');
    const style = `document.head.append(Object.assign(document.createElement('style'),{textContent:${JSON.stringify(css)}}));`;
    const scripts = [leaflet, new URL('glMaps.js', import.meta.url)].map((file) => readFile(file, 'utf8'));
    const code = [...(await Promise.all(scripts)), style].join('\n');
    return c.body(code, 200, { 'Content-Type': 'text/javascript; charset=utf-8' });
  });

  app.get(`${folder}/data/reverse-geocode-client`, (c) => {
    const { place, street } = wordsFor({ lat: c.req.query('latitude'), lng: c.req.query('longitude') });
    const informative = [
      { name: street, description: 'road' },
      { name: place, description: 'building' },
    ];
    return c.json({ locality: '', city: '', principalSubdivision: '', localityInfo: { informative } });
  });

  app.get(`${folder}/reverse`, (c) => {
    const { place, street } = wordsFor({ lat: c.req.query('lat'), lng: c.req.query('lon') });
    return c.json({ display_name: `${place}, ${street}`, address: { building: place, road: street } });
  });

  app.get(`${folder}/pages/marker`, (c) => {
    const [lng, lat] = (c.req.query('position') ?? '').split(',');
    const { lat: mapLat, lng: mapLng } = toMapCoordinates(...pointIn({ lat, lng }));
    const page = html`<!doctype html><html lang="zh-CN"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>地图</title>
<h1>${c.req.query('name') ?? ''}</h1>${raw(markedMap(spotAt(mapLat, mapLng), 360, 360))}</html>`;
    return c.html(page, 200, { 'Content-Security-Policy': 'sandbox' });
  });
}

function pointIn(point: { lat?: string; lng?: string }): [lat: number, lng: number] {
  return [degreesIn(point, 'lat', 90), degreesIn(point, 'lng', 180)];
}

/** What stands at a point that a device tells. */
function wordsFor(point: { lat?: string; lng?: string }): { place: string; street: string } {
  const { lat, lng } = toMapCoordinates(...pointIn(point));
  const at = spotAt(lat, lng);
  const [nearest] = placesAround(at, 1).sort((a, b) => metresBetween(at, a) - metresBetween(at, b));
  if (!nearest) throw new Refusal('附近没有地点');
  return { place: nearest.name, street: streetName(Math.round(at.y), true) };
}

/** The town around a spot, which has a marker. */
function markedMap(at: Spot, width: number, height: number): string {
  const zoom = 17;
  const scale = 256 * 2 ** (zoom - 16);
  const corner = { x: at.x - width / 2 / scale, y: at.y - height / 2 / scale };
  const marker = `<path transform="translate(${width / 2} ${height / 2})" fill="#07c160" stroke="#fff" stroke-width="2" d="M0 0C-4-12-15-19-15-31a15 15 0 0 1 30 0C15-19 4-12 0 0Z"/>`;
  return drawMap(corner, zoom, { width, height }, marker);
}

function picture(c: Context, svg: string): Response {
  return c.body(svg, 200, {
    'Content-Type': 'image/svg+xml',
    'Content-Security-Policy': "default-src 'none'; sandbox",
    'Cache-Control': 'public, max-age=86400',
  });
}

/*
 * Checks the map helpers without a real map: coordinate conversion, the key store, the messages
 * between app and map page, picture and tile addresses, and the links to other maps. Beijing and
 * Paris serve as the points inside and outside China, so a shifted or an unshifted result tells
 * whether the conversion took part. The fakes record what they are given in arrays, and the tests
 * compare order as well as content.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { ChinaCoord, isPlace, type Point } from './ChinaCoord';
import { ChatLeafletMapController, MapFrame } from './MapFrame';
import { openInMaps } from './openInMaps';
import { staticMapUrl, tilesAround } from './staticMap';
import { TencentMapKeyStore } from './TencentMapKeyStore';

const beijing: Point = [39.9042, 116.4074];
const onMap: Point = [39.905603, 116.413642];
const paris: Point = [48.8566, 2.3522];
const rounded = (point: Point) => point.map((value) => Number(value.toFixed(6)));

test('moves points inside China only', () => {
  expect(rounded(ChinaCoord.wgs84ToGcj02(...beijing))).toEqual(onMap);
  // The way back takes its offset at the shifted point, so it misses the start by a few millionths
  // of a degree, well under a metre.
  expect(rounded(ChinaCoord.gcj02ToWgs84(...onMap))).toEqual([39.904202, 116.407403]);
  expect(ChinaCoord.wgs84ToGcj02(...paris)).toEqual(paris);
  expect(ChinaCoord.gcj02ToWgs84(...paris)).toEqual(paris);
  // The limits themselves still belong to the inside, so a point exactly on them is moved.
  expect(ChinaCoord.wgs84ToGcj02(55.8271, 72.004)).not.toEqual([55.8271, 72.004]);
});

test.each([
  [0, 0, false],
  [0, 9, true],
  [Number.NaN, 9, false],
  [91, 9, false],
  [9, Number.NEGATIVE_INFINITY, false],
])('%s, %s is a place: %s', (lat, lng, expected) => expect(isPlace(lat, lng)).toBe(expected));

// An empty "js_key" hides "key", because the first one present is taken. Only true and 1 enable
// the maps, not the text "true", but having a key enables them too.
test.each<[JsonMap, string, boolean]>([
  [{ js_key: ' NEW ', enabled: false }, 'NEW', true],
  [{ key: 'NEW' }, 'NEW', true],
  [{ js_key: '', key: 'HIDDEN' }, '', false],
  [{ enabled: 1 }, '', true],
  [{ enabled: 'true' }, '', false],
])('the status %j gives the key "%s"', (status, key, enabled) => {
  const store = new TencentMapKeyStore('');
  store.apply(status);
  expect(store.state).toEqual({ jsKey: key, enabled });
  store.apply({ js_key: 'OLD' });
  // A status without a key neither removes the old one nor disables the maps while that key is
  // held.
  store.apply({ enabled: false });
  expect(store.state).toEqual({ jsKey: 'OLD', enabled: true });
});

test('speaks with the map page in its coordinates, and hears only what it understands', () => {
  const sent: unknown[] = [];
  const heard: unknown[] = [];
  const events = {
    onReady: () => heard.push('ready'),
    onMovingChanged: (value: boolean) => heard.push(value),
    onCenterChanged: (...center: Point) => heard.push(rounded(center)),
  };
  const frame = new MapFrame((command) => sent.push(command), events, 16);
  const map = new ChatLeafletMapController();
  const detach = map.attach(frame);
  // Sent before the page is ready, this is dropped and not kept for later: the list at the end
  // holds a single move.
  map.moveTo(...paris);
  expect(sent).toEqual([]);

  const [lat, lng] = onMap;
  // Any "moving" value other than true is heard as false. A centre with a text for its latitude is
  // passed over.
  for (const message of [
    { type: 'ready' },
    { type: 'moving', value: 'true' },
    { type: 'center', lat, lng },
    { type: 'center', lat: String(lat), lng },
    { type: 'other' },
    [],
  ])
    frame.onMessage(JSON.stringify(message));
  // Broken JSON must not throw, and an object that isn't text is ignored even when its type is
  // known.
  frame.onMessage('{');
  frame.onMessage({ type: 'ready' });
  expect(heard).toEqual(['ready', false, [39.904202, 116.407403]]);

  map.moveTo(...paris);
  // Half a position counts as none and clears the marker. The move to NaN after it is never sent.
  map.setMyLocation(1);
  map.moveTo(Number.NaN, 1);
  detach();
  map.moveTo(...paris);
  expect(sent).toEqual([
    { run: '__vemoMoveTo', args: [...paris, 16] },
    { run: '__vemoClearMyLoc', args: [] },
  ]);
});

// The ratio is held between 1 and 3: 0.75 gives the plain 220 by 100, and 4 gives the same 660 by
// 300 as 3.
test.each([
  [0.75, '220*100'],
  [3, '660*300'],
  [4, '660*300'],
])('asks for a picture that fits a pixel ratio of %s', (ratio, size) => {
  const query = `center=48.8566,2.3522&zoom=17&size=${size}&maptype=roadmap&scale=2&markers=size:large|color:0x07C160|48.8566,2.3522&key=A%26B`;
  expect(staticMapUrl(...paris, 'A&B', ratio).split('?')[1]).toBe(query);
});

test('finds the tiles around a place, also at the ends of the world', () => {
  const tiles = (lat: number, lng: number) =>
    tilesAround(lat, lng, 220, 100).map(({ url, left, top }) => [/&x=.*/.exec(url)?.[0], left, top]);
  // The place lies 117 px from the left of its tile, so the 110 px on either side stay within one
  // column. It is 5 px from the lower edge, and the box reaches 50 px down into the next row.
  expect(tiles(...beijing)).toEqual([
    ['&x=53960&y=24832&z=16', -117, -251],
    ['&x=53960&y=24833&z=16', -117, 5],
  ]);
  // At the poles the projection runs off to infinity, and the clamp keeps the numbers within 0 to
  // 65535.
  expect(tiles(90, 180)[0]![0]).toBe('&x=65535&y=0&z=16');
  expect(tiles(-90, -180)[0]![0]).toBe('&x=0&y=65535&z=16');
});

test('tries maps apps first, then web pages', async () => {
  const tried: string[] = [];
  const apps = (opening: string) => {
    // push returns the new length, which is above zero, so each address is recorded before the
    // check decides.
    const open = async (url: string) => tried.push(url) > 0 && url.startsWith(opening);
    return {
      openMaps: open,
      open: async (url: string) => {
        if (!(await open(url))) throw new Error('no browser');
      },
    };
  };
  // Page addresses may be relative and are resolved against location, which a test run outside a
  // browser lacks.
  globalThis.location ??= { href: 'https://a.cn/' } as Location;
  expect(await openInMaps(apps('geo:'), 30, 120.5, 'A&B 店')).toBe(true);
  const title = 'A%26B%20%E5%BA%97';
  expect(tried).toEqual([
    `androidamap://viewMap?sourceApplication=tamsa&poiname=${title}&lat=30.0&lon=120.5&dev=1`,
    `iosamap://viewMap?sourceApplication=tamsa&poiname=${title}&lat=30.0&lon=120.5&dev=1`,
    `geo:30.0,120.5?q=30.0,120.5(${title})`,
  ]);
  tried.length = 0;
  expect(await openInMaps(apps('none'), 30, 120.5, 'A&B 店')).toBe(false);
  // The first three are the app links again. The first web page takes longitude before latitude,
  // the others the reverse.
  expect(tried.slice(3).map((url) => url.replace(/.*\/pages/, ''))).toEqual([
    `/marker?position=120.5,30.0&name=${title}`,
    `/?ll=30.0,120.5&q=${title}`,
    '/maps/search/?api=1&query=30.0,120.5',
  ]);
});

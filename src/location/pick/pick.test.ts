import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { TencentMapKeyStore } from '../map/TencentMapKeyStore';
import { ChatLocationPickPageState } from './ChatLocationPickPageState';
import { payloadOf, readPois, subtitleOf } from './PoiItem';

type Parts = ConstructorParameters<typeof ChatLocationPickPageState>[0];

const here = { lat: 48.85, lng: 2.35 };
const poi = (name: string, lat = 48.86) => ({ id: name, name, address: '', lat, lng: 2.35, distance: 9 });

/** Outside of China, where no coordinate is moved. */
async function openPicker(change: Partial<Parts> = {}) {
  const clock = new FakeClock();
  const log: unknown[] = [];
  const places = new ChatLocationPickPageState({
    clock,
    keys: new TencentMapKeyStore(''),
    map: { moveTo: (lat) => log.push(`move ${lat}`), setMyLocation: () => {} },
    locate: async () => here,
    mapStatus: async () => ({ js_key: 'KEY' }),
    mapNearby: async (lat) => ({ pois: [poi(`near ${lat}`), poi('other')] }),
    mapSearch: async (keyword) => ({ pois: [poi(keyword, 50)] }),
    lookup: async () => ({ name: '塔', address: '河边' }),
    toast: (message) => log.push(message),
    close: (place) => log.push(place),
    ...change,
  });
  places.enter();
  await settle();
  places.onMapReady();
  log.length = 0;
  const drag = async (lat: number) => {
    places.onMapMoving(true);
    places.onMapMoving(false);
    places.onCenterChanged(lat, here.lng);
  };
  return { places, clock, log, drag, names: () => places.state.pois.map(({ name }) => name) };
}

test('reads places as far as they can be read', () => {
  const given = { lat: 22.540383, lng: 114.063014 };
  const [first] = readPois({ pois: [3, { ...given, distance: 350, address: '南山区' }] });
  expect(first).toMatchObject({ name: '位置', isPin: false });
  expect([first!.lat.toFixed(5), first!.lng.toFixed(5)]).toEqual(['22.54309', '114.05789']);
  expect(subtitleOf(first!)).toBe('350 | 南山区');
  expect(payloadOf({ ...first!, name: ' 塔 ', address: ' ' })).toMatchObject({
    name: '塔',
    address: '塔',
    zoom: 16,
  });
  expect(() => [...readPois({ pois: [{ lat: '1' }] })]).toThrow();
});

test('follows the map, and offers the nearest place', async () => {
  const { places, clock, drag, names, log } = await openPicker();
  expect(places.state.selected?.name).toBe('near 48.85');
  expect(places.canSend).toBe(true);

  places.onMapMoving(true);
  expect(places.canSend).toBe(false);
  places.send();
  expect(log).toEqual(['正在获取位置，请稍候']);
  await drag(48.8500005);
  expect(places.canSend).toBe(true);

  await drag(49);
  await drag(49.1);
  expect(places.canSend).toBe(false);
  await clock.advance(260);
  expect(names()).toEqual(['near 49.1', 'other']);
  expect(places.canSend).toBe(true);
});

test('keeps a tapped place, whatever was still loading', async () => {
  let answer = (_: JsonMap) => {};
  const { places, clock, drag, log } = await openPicker();
  const other = places.state.pois[1]!;
  const slow = await openPicker({ mapNearby: () => new Promise((resolve) => (answer = resolve)) });
  await drag(49);
  places.select(other);
  await clock.advance(1000);
  places.send();
  expect(log).toEqual(['move 48.86', { lat: 48.86, lng: 2.35, name: 'other', address: 'other', zoom: 16 }]);

  slow.places.select(other);
  answer({ pois: [poi('late')] });
  await settle();
  expect(slow.places.state.selected).toBe(other);
  expect(slow.places.canSend).toBe(true);
});

test('searches once the typing rests, and goes back to the places near', async () => {
  const { places, clock, names, log, drag } = await openPicker();
  places.onMapMoving(true);
  places.setQuery("ta'", true);
  for (const query of ['塔', '铁塔']) places.setQuery(query);
  places.onMapMoving(false);
  await clock.advance(380);
  expect(names()).toEqual(['铁塔']);
  expect(log).toEqual(['move 50']);
  await drag(10);
  expect(places.canSend).toBe(true);
  // The map comes back to the chosen place.
  places.select(places.state.selected!);
  expect(log).toEqual(['move 50', 'move 50']);
  places.setQuery('');
  await settle();
  expect(names()).toEqual(['near 50', 'other']);
  expect(log).toEqual(['move 50', 'move 50', 'move 50']);
});

test('tells of a search that failed, unless another has begun', async () => {
  const { places, clock, log } = await openPicker({
    mapSearch: async () => ({ pois: [poi('a'), { lat: 'x' }] }),
  });
  places.setQuery('塔');
  await clock.advance(380);
  expect(log).toEqual(['搜索失败，请稍后重试']);
  expect(places.state.loadingList).toBe(false);
});

test('offers the point itself where the service has no map', async () => {
  const { places, clock, log } = await openPicker({ mapStatus: async () => ({}) });
  expect(places.state.pois).toEqual([
    { id: 'pin:48.85,2.35', name: '塔', address: '河边', ...here, distance: '当前位置', isPin: true },
  ]);
  places.setQuery('塔');
  await clock.advance(380);
  expect(log).toEqual(['请先在服务端配置腾讯地图 Key 后再搜索']);
  expect(places.state.pois).toEqual([]);
});

test('asks for the map’s status again until the service has answered', async () => {
  let isDown = true;
  const { places, clock, log, names, drag } = await openPicker({
    mapStatus: async () => (isDown ? Promise.reject(new Error()) : { js_key: 'KEY' }),
  });
  expect(names()).toEqual(['塔']);
  places.setQuery('桥');
  await clock.advance(380);
  expect(log).toEqual(['搜索失败，请稍后重试']);
  expect(places.state.loadingList).toBe(false);

  isDown = false;
  places.setQuery('铁塔');
  await clock.advance(380);
  expect(names()).toEqual(['铁塔']);
  places.setQuery('');
  await drag(49);
  await clock.advance(260);
  expect(names()).toContain('near 49');
});

test('waits a little for the map’s status, and later lets its places join the point that may be sent', async () => {
  let answer = (_: JsonMap) => {};
  const mapStatus = () => new Promise<JsonMap>((resolve) => (answer = resolve));
  const patient = await openPicker({ mapStatus });
  await patient.clock.advance(2000);
  expect(patient.places.state.bootstrapped).toBe(false);
  answer({ js_key: 'KEY' });
  await settle();
  expect(patient.names()).toEqual(['near 48.85', 'other']);

  const { places, clock, drag, names } = await openPicker({ mapStatus });
  await clock.advance(3000);
  expect([names(), places.canSend]).toEqual([['塔'], true]);
  await drag(49);
  await clock.advance(260);
  const point = places.state.selected;
  expect([point?.lat, places.canSend]).toEqual([49, true]);
  places.onMapMoving(true);
  answer({ js_key: 'KEY' });
  // The key brings another map.
  places.onMapReady();
  // It tells where it begins, in its own coordinates.
  places.onCenterChanged(49.00001, here.lng);
  places.select(point!);
  await settle();
  expect(names()).toEqual(['塔', 'near 49', 'other']);
  expect([places.state.selected, places.canSend]).toEqual([point, true]);
  await drag(50);
  await clock.advance(260);
  expect(names()).toEqual(['near 50', 'other']);
});

test.each([
  ['off', '请先开启系统定位服务'],
  ['denied', '需要定位权限才能发送位置'],
  ['blocked', '定位权限被永久拒绝，请在系统设置中开启'],
  [undefined, '定位失败，请稍后重试'],
] as const)('a position that is %s leaves the map to choose from', async (refusal, error) => {
  const answers = [here, refusal];
  const { places, clock, drag, names } = await openPicker({ locate: async () => answers.shift() });
  await places.locate();
  expect(places.state).toMatchObject({ error, pois: [], locating: false, loadingList: false });
  expect(places.canSend).toBe(false);
  await drag(49);
  await clock.advance(260);
  expect(places.state.error).toBeNull();
  expect(names()).toContain('near 49');
  expect(places.canSend).toBe(true);
});

/*
 * Checks the words found for a point, from the cleaning of one answer up to the whole lookup. The
 * first table calls normalize alone; the other tests run ReverseGeocodeService against a fake
 * transport, a fake host and a fake clock. One service at a time is given something to say there,
 * so the expected words show whose answer was taken.
 */
import { expect, test } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { DevicePosition, type Placemark } from '@/platform';
import { type Answer, FakeHostBridge, FakeTransport, jsonReply } from '@/platform/testing';
import { normalize } from './placeWords';
import { ReverseGeocodeService } from './ReverseGeocodeService';

const nothing = { name: '当前位置', address: '附近位置' };
const road = '深南大道';

function lookup(clock: FakeClock, bigDataCloud: Answer, nominatim: Answer, marks: Placemark[] = []) {
  // The replies are handed out in the order of the requests, so this order must match the one in
  // which lookup starts its services.
  const http = new FakeTransport().next(bigDataCloud, nominatim);
  const host = new FakeHostBridge({ 'host/position': { placemarks: () => marks } });
  return new ReverseGeocodeService(clock, http, new DevicePosition(host)).lookup(22.5431, 114.0579);
}

// Up to 18 characters an address is its own name. The second one has 22, so its last word serves;
// the third ends in "2", too short for a name, and is cut to 18.
test.each([
  [{ name: '选定位置', address: '广东省深圳市南山区科技园' }, '广东省深圳市南山区科技园'],
  [{ name: '22.5431, 114.0579', address: '广东省深圳市南山区粤海街道科技园社区 海岸城' }, '海岸城'],
  [
    { name: '114.05790', address: '广东省深圳市南山区粤海街道科技园社区 2' },
    '广东省深圳市南山区粤海街道科技园社区',
  ],
  [{ name: '海岸城', address: '' }, '海岸城'],
  [{ name: '', address: '22.5431，114.0579' }, undefined],
])('%j is named %s', (answer, name) => expect(normalize(answer)?.name).toBe(name));

// An array as reply makes the first service fail, and the second is still heard. An empty address
// object counts as an address, so the display name beside it isn't read.
test.each<[string, unknown, unknown, Placemark[], object]>([
  [
    'the first service',
    {
      principalSubdivision: '广东省',
      city: '深圳市',
      locality: '深圳市',
      localityInfo: {
        informative: [{ name: '' }, 3, { name: road, description: 'Main Road' }, { name: '海岸城广场' }],
      },
    },
    {},
    [],
    { name: '海岸城广场', address: `广东省深圳市${road}海岸城广场` },
  ],
  [
    'the second service',
    [],
    { address: { road, town: '南山', state: '广东省', city: null, house_number: 8 } },
    [],
    { name: road, address: `广东省南山${road}8` },
  ],
  [
    'a display name',
    {},
    { display_name: '海岸城, 南山区, 深圳市' },
    [],
    { name: '海岸城', address: '海岸城南山区深圳市' },
  ],
  ['nobody, with an empty address', {}, { address: {}, display_name: '海岸城' }, [], nothing],
  [
    'the device',
    {},
    {},
    [{ thoroughfare: road, subThoroughfare: '8号', locality: '深圳市' }],
    { name: `${road}8号`, address: `深圳市${road}8号` },
  ],
])('takes the words of %s', async (_, first, second, marks, expected) => {
  expect(await lookup(new FakeClock(), jsonReply(first), jsonReply(second), marks)).toEqual(expected);
});

test('waits for no slow service longer than 4.5 seconds', async () => {
  const clock = new FakeClock();
  let result: unknown;
  // The first request never settles, so the failure of the others can't end the race and only the
  // time limit does.
  void lookup(clock, () => new Promise(() => {}), jsonReply({})).then((words) => (result = words));
  await clock.advance(4499);
  expect(result).toBeUndefined();
  await clock.advance(1);
  await settle();
  expect(result).toEqual(nothing);
});

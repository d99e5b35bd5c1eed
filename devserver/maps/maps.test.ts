import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService } from '../testing';

let service: Awaited<ReturnType<typeof startTestService>>;
let token: string;
beforeAll(async () => {
  service = await startTestService();
  token = await service.signIn(1);
});
afterAll(() => service.close());

const find = async (query: string) => (await service.call(`/api/im/map/${query}`, undefined, token)).data;
const spot = 'lat=30.2568&lng=120.1459';

test('lists places near a point, the nearest first, and finds them by name', async () => {
  const { pois } = await find(`nearby?${spot}&radius=1000`);
  expect(pois).toHaveLength(20);
  expect(pois[0]).toMatchObject({ name: '湖畔人家', lat: 30.2568, lng: 120.1459, distance: '0m' });
  expect(new Set(pois.map(({ id }: { id: string }) => id)).size).toBe(20);
  expect((await find(`search?${spot}&keyword=外滩`)).pois[0].name).toBe('外滩');
  expect((await find(`search?${spot}&keyword=${pois[3].name}`)).pois).toContainEqual(pois[3]);
  expect((await service.call('/api/im/map/nearby?lat=x&lng=1', undefined, token)).code).toBe(400);
});

test('draws maps and words a point', async () => {
  const get = (path: string) => fetch(`${service.url}/api/maps${path}`);
  for (const path of [
    '/appmaptile?x=54640&y=26998&z=16',
    '/ws/staticmap/v2/?center=30.2,120.1&size=440*200&key=K',
  ])
    expect((await get(path)).headers.get('content-type')).toBe('image/svg+xml');
  expect((await get('/appmaptile?x=a&y=1&z=99')).status).toBe(400);
  expect(await (await get('/reverse?lat=30.2591&lon=120.1412')).json()).toMatchObject({
    address: { building: '湖畔人家' },
  });
  const page = await (await get('/pages/marker?position=120,30&name=%3Cscript%3E')).text();
  expect(page).not.toContain('<script>');
});

/**
 * An endless town, for machines that reach no real maps. Everything about a spot follows from where it is, so the
 * pictures, the lists of places and the search agree. Spots are counted in map tiles of zoom 16.
 */
export interface Spot {
  x: number;
  y: number;
}

export interface TownPlace extends Spot {
  id: string;
  name: string;
  address: string;
}

const tilesPerAxis = 2 ** 16;
const radians = Math.PI / 180;

/** From the coordinates that maps of China are drawn in. */
export function spotAt(lat: number, lng: number): Spot {
  const phi = Math.max(-85, Math.min(85, lat)) * radians;
  return {
    x: ((lng + 180) / 360) * tilesPerAxis,
    y: ((1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2) * tilesPerAxis,
  };
}

export function coordinatesOf({ x, y }: Spot): { lat: number; lng: number } {
  const lat = Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / tilesPerAxis))) / radians;
  return { lat: Number(lat.toFixed(6)), lng: Number(((x / tilesPerAxis) * 360 - 180).toFixed(6)) };
}

export function metresBetween(a: Spot, b: Spot): number {
  const metresPerTile = (40_075_017 / tilesPerAxis) * Math.cos(coordinatesOf(a).lat * radians);
  return Math.hypot(a.x - b.x, a.y - b.y) * metresPerTile;
}

/** A number below `below` that is always the same for the same spot and purpose. */
export function chance(below: number, purpose: number, x: number, y = 0): number {
  let hash = Math.imul(x, 374_761_393) ^ Math.imul(y, 668_265_263) ^ Math.imul(purpose + 1, 1_274_126_177);
  hash = Math.imul(hash ^ (hash >>> 13), 1_103_515_245);
  return ((hash ^ (hash >>> 16)) >>> 0) % below;
}

const listOf = (text: string) => text.split(' ');
const roads = listOf(
  '长宁 文三 曙光 解放 中山 学院 莫干山 滨江 凤起 天目 古墩 建国 庆春 秋涛 人民 和平 新华 朝晖 体育场 教工',
);
const owners = listOf('云栖 星河 锦绣 梧桐 望江 湖畔 青禾 南枫 晴川 紫荆 松涛 明月 金桂 丽水 海棠 竹溪');
const kinds = listOf(
  '广场 小区 咖啡馆 书店 中学 公园 地铁站 社区医院 超市 大厦 面馆 幼儿园 体育馆 便利店 花园酒店 文化中心',
);

/** Streets run along whole numbers. */
export function streetName(at: number, isAcross: boolean): string {
  return roads[chance(roads.length, isAcross ? 1 : 2, at)]! + (isAcross ? '路' : '街');
}

/** What people may look for by name; the sample chats tell of some. */
const landmarks: readonly (readonly [string, string, number, number])[] = [
  ['天安门广场', '北京市东城区东长安街', 39.9055, 116.3976],
  ['外滩', '上海市黄浦区中山东一路', 31.2388, 121.4906],
  ['西湖风景区', '杭州市西湖区龙井路 1 号', 30.2423, 120.1477],
  ['广州塔', '广州市海珠区阅江西路 222 号', 23.1066, 113.3245],
  ['深圳市民中心', '深圳市福田区福中三路', 22.5429, 114.0596],
  ['渝味老火锅（滨江店）', '滨江中路 188 号 3 楼', 30.2465, 120.2149],
  ['湖畔人家', '曙光路 122 号', 30.2568, 120.1459],
  ['梧桐里小区', '文三路 426 号 6 幢', 30.2759, 120.1311],
];
const famous = landmarks.map(
  ([name, address, lat, lng], at): TownPlace => ({
    id: `landmark-${at}`,
    name,
    address,
    ...spotAt(lat, lng),
  }),
);

/** Two places to a side of each block. */
function placeIn(column: number, row: number): TownPlace {
  const within = (purpose: number) => 0.25 + chance(100, purpose, column, row) / 200;
  const street = streetName(Math.round(row / 2), true);
  return {
    id: `place-${column}-${row}`,
    name: owners[chance(owners.length, 3, column, row)]! + kinds[chance(kinds.length, 4, column, row)]!,
    address: `${street} ${1 + chance(899, 5, column, row)} 号`,
    x: (column + within(6)) / 2,
    y: (row + within(7)) / 2,
  };
}

/** All places in a square, `reach` blocks around its middle. */
export function placesAround({ x, y }: Spot, reach: number): TownPlace[] {
  const places = famous.filter((place) => Math.abs(place.x - x) <= reach && Math.abs(place.y - y) <= reach);
  for (let row = Math.floor((y - reach) * 2); row <= (y + reach) * 2; row++)
    for (let column = Math.floor((x - reach) * 2); column <= (x + reach) * 2; column++)
      places.push(placeIn(column, row));
  return places;
}

/** The nearest first; landmarks are found from anywhere. */
export function findPlaces(keyword: string, from: Spot, most: number): TownPlace[] {
  const reach = 12;
  const near = placesAround(from, reach).filter(({ id }) => !id.startsWith('landmark'));
  return [...famous, ...near]
    .filter(({ name, address }) => name.includes(keyword) || address.includes(keyword))
    .sort((a, b) => metresBetween(from, a) - metresBetween(from, b))
    .slice(0, most);
}

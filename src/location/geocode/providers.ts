/*
 * Asks two web services and the device for words about a WGS-84 point, and brings each reply into
 * the same pair of name and address. Both web services go through getJson, which lets only a JSON
 * object pass, and then pick their fields by hand, because nothing in a reply is sure to be there.
 * A source that knows nothing gives undefined, while a failed request rejects; the lookup counts
 * both as no answer. Names are picked from the narrowest place to the widest, address lines are
 * joined the other way round.
 */
import { decodeJson, firstOf, isMap, type JsonMap, type JsonValue, textOf } from '@/base';
import type { DevicePosition, HttpTransport, Position } from '@/platform';
import { ChinaCoord } from '../map/ChinaCoord';
import { mapServices } from '../map/mapServices';
import {
  firstWord,
  joinWords,
  looksLikeCoord,
  type ReverseGeocodeResult,
  shortFromAddress,
} from './placeWords';

type Answer = ReverseGeocodeResult | undefined;

/**
 * Holds for connecting and for receiving separately, so one request may outlast it; the lookup has
 * its own limit over everything.
 */
const timeoutMs = 2800;

export async function fromBigDataCloud(http: HttpTransport, { lat, lng }: Position): Promise<Answer> {
  const reply = await getJson(http, `${mapServices.bigDataCloud}/data/reverse-geocode-client`, {
    latitude: lat,
    longitude: lng,
    localityLanguage: 'zh',
  });
  const [locality, city, province] = [reply.locality, reply.city, reply.principalSubdivision].map((value) =>
    textOf(value).trim(),
  );
  const informative = isMap(reply.localityInfo) ? reply.localityInfo.informative : undefined;
  const known = (Array.isArray(informative) ? informative : []).filter(isMap).map((entry) => ({
    name: textOf(entry.name).trim(),
    description: textOf(entry.description).toLowerCase(),
  }));
  // The first named entry that fits either pattern wins. "深南大道" with the description "Main Road"
  // is found by its description alone, since its ending isn't in the pattern for roads.
  const find = (kind: RegExp, ending: RegExp) =>
    known.find(({ name, description }) => name && (kind.test(description) || ending.test(name)))?.name;
  const road = find(/road|street/, /[路街]$/);
  const poi = find(/neighbourhood|building/, /(小区|广场|中心)$/);
  // City and locality are often the same word, which joinWords writes once: 广东省, 深圳市, 深圳市 become
  // "广东省深圳市".
  return answer(firstWord(poi, road, locality, city), joinWords(province, city, locality, road, poi));
}

export async function fromNominatim(http: HttpTransport, { lat, lng }: Position): Promise<Answer> {
  const reply = await getJson(http, `${mapServices.nominatim}/reverse`, {
    format: 'jsonv2',
    lat,
    lon: lng,
    zoom: 18,
    addressdetails: 1,
    'accept-language': 'zh-CN',
  });
  const { address } = reply;
  // Only a missing or malformed address leads to the display name; an empty object goes on below
  // and ends as undefined.
  if (!isMap(address)) return fromDisplayName(textOf(reply.display_name).trim());
  // A null gives way to the next key, so with "city" null the "town" is taken.
  const pick = (...keys: string[]) => firstOf(address, ...keys);
  // The house number is left out here, as it would say nothing alone.
  const name = firstWord(
    ...['amenity', 'building', 'shop', 'tourism', 'leisure', 'road', 'pedestrian', 'neighbourhood'].map(
      (key) => address[key],
    ),
    ...['suburb', 'village', 'town', 'city'].map((key) => address[key]),
  );
  const line = joinWords(
    pick('state'),
    pick('city', 'town', 'county'),
    pick('suburb', 'neighbourhood', 'village'),
    pick('road', 'pedestrian'),
    pick('house_number'),
  );
  return answer(name, line);
}

function fromDisplayName(text: string): Answer {
  if (!text || looksLikeCoord(text)) return undefined;
  // "海岸城, 南山区, 深圳市" gives the name "海岸城" and the address "海岸城南山区深圳市". The fallback is for a text
  // that begins with a comma.
  return { name: text.split(/[,，]/, 1)[0]!.trim() || '位置', address: text.replaceAll(', ', '') };
}

/** Devices in China may know the point by its place on the map. */
export async function fromDevice(device: DevicePosition, { lat, lng }: Position): Promise<Answer> {
  const [mapLat, mapLng] = ChinaCoord.wgs84ToGcj02(lat, lng);
  // Outside China the conversion returns the same numbers, and the device isn't asked twice for
  // one point.
  const points = [{ lat, lng }, ...(mapLat === lat && mapLng === lng ? [] : [{ lat: mapLat, lng: mapLng }])];
  for (const point of points) {
    const [mark] = await device.placemarks(point, 'zh_CN');
    if (!mark) continue;
    // Without the fallbacks a missing part would be written as "undefined".
    const road = `${mark.thoroughfare ?? ''}${mark.subThoroughfare ?? ''}`;
    const line = joinWords(mark.administrativeArea, mark.locality, mark.subLocality, road);
    const found = answer(firstWord(road, mark.name, mark.subLocality, mark.locality), line);
    // A line that is only a pair of coordinates doesn't count, and the next point gets its turn.
    if (found && !looksLikeCoord(line)) return found;
  }
  return undefined;
}

function answer(name: string, address: string): Answer {
  if (!name && !address) return undefined;
  // Each text stands in for the other, so an answer never has an empty half.
  return { name: name || shortFromAddress(address), address: address || name };
}

async function getJson(
  http: HttpTransport,
  url: string,
  query: Record<string, string | number>,
): Promise<JsonMap> {
  const values = Object.entries(query).map(([name, value]) => [name, String(value)]);
  const { text } = await http.send({
    method: 'GET',
    url: `${url}?${new URLSearchParams(values)}`,
    headers: { Accept: 'application/json', 'Accept-Language': 'zh-CN,zh;q=0.9' },
    connectTimeoutMs: timeoutMs,
    receiveTimeoutMs: timeoutMs,
  });
  const body: JsonValue = decodeJson(text);
  // An array or a bare value rejects here, so callers can read fields from the reply without
  // checking it first.
  if (!isMap(body)) throw new Error('no object');
  return body;
}

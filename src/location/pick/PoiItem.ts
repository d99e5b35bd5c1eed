import { isMap, type JsonMap, lineOf, textOf } from '@/base';
import { ChinaCoord } from '../map/ChinaCoord';

/** A place that may be chosen, in WGS-84. */
export interface PoiItem {
  id: string;
  name: string;
  address: string;
  lat: number;
  lng: number;
  /** As the service words it. */
  distance: string;
  /** The point itself rather than a place near it. */
  isPin: boolean;
}

/** The content of a "location" message. */
export interface ChatLocationPayload extends JsonMap {
  lat: number;
  lng: number;
  name: string;
  address: string;
  zoom: number;
}

/** The places of a reply, one by one: those before a broken one have been given when it fails. */
export function* readPois({ pois }: JsonMap): Generator<PoiItem> {
  for (const poi of Array.isArray(pois) ? pois : []) if (isMap(poi)) yield readPoi(poi);
}

function readPoi({ id, name, address, lat, lng, distance, is_pin }: JsonMap): PoiItem {
  const [realLat, realLng] = ChinaCoord.gcj02ToWgs84(degrees(lat), degrees(lng));
  return {
    id: textOf(id),
    name: lineOf(name).trim() || '位置',
    address: textOf(address).trim(),
    lat: realLat,
    lng: realLng,
    distance: textOf(distance),
    isPin: is_pin === true,
  };
}

function degrees(value: unknown): number {
  const number = value ?? 0;
  if (typeof number !== 'number') throw new Error('a coordinate is not a number');
  return number;
}

export function subtitleOf({ distance, address }: PoiItem): string {
  return [distance, address].filter(Boolean).join(' | ');
}

export function payloadOf({ lat, lng, name, address }: PoiItem): ChatLocationPayload {
  return { lat, lng, name: name.trim(), address: address.trim() || name.trim(), zoom: 16 };
}

/*
 * Answers map requests from an invented town: whether maps are on, which places lie near a point,
 * and which match a keyword. A request's coordinates become a `Spot` in tile units, the town
 * module supplies places around it, and `placeJson` turns them back into coordinates with a
 * readable distance.
 */
import { requiredText } from '../input';
import { type Family, type JsonMap, Refusal } from '../Service';
import {
  coordinatesOf,
  findPlaces,
  metresBetween,
  placesAround,
  type Spot,
  spotAt,
  type TownPlace,
} from './town';

const most = 20;
/** Of the form that real keys have. It opens nothing. */
const key = 'LOCAL-TOWNS-NEEDS-NOKEY-ATALL-00000';

export const places: Family = {
  operations: {
    'GET /api/im/map/status': () => ({ enabled: true, js_key: key }),
    'GET /api/im/map/nearby': ({ input }) => {
      const from = spotIn(input);
      const radius = Math.min(degreesIn(input, 'radius', 5000), 5000);
      const near = placesAround(from, 4).filter((place) => metresBetween(from, place) <= radius);
      near.sort((a, b) => metresBetween(from, a) - metresBetween(from, b));
      return { pois: near.slice(0, most).map((place) => placeJson(place, from)) };
    },
    'GET /api/im/map/search': ({ input }) => {
      const from = spotIn(input);
      const found = findPlaces(requiredText(input, 'keyword'), from, most);
      return { pois: found.map((place) => placeJson(place, from)) };
    },
  },
};

function spotIn(input: JsonMap): Spot {
  return spotAt(degreesIn(input, 'lat', 90), degreesIn(input, 'lng', 180));
}

export function degreesIn(input: JsonMap, key: string, limit: number): number {
  const value = input[key];
  const number = typeof value === 'string' && value.trim() ? Number(value) : Number.NaN;
  // Written as a negated `<=` because NaN fails every comparison: a missing, blank or non-text
  // value is refused together with one beyond the limit.
  if (!(Math.abs(number) <= limit)) throw new Refusal('坐标无效');
  return number;
}

function placeJson(place: TownPlace, from: Spot): JsonMap {
  // Rounding comes before the choice of unit, so 999.6 metres reads "1.0km" and not "1000m".
  const metres = Math.round(metresBetween(from, place));
  const distance = metres < 1000 ? `${metres}m` : `${(metres / 1000).toFixed(1)}km`;
  const { id, name, address } = place;
  return { id, name, address, ...coordinatesOf(place), distance, is_pin: false };
}

import { type Clock, withTimeLimit } from '@/base';
import type { DevicePosition, HttpTransport } from '@/platform';
import { normalize, type ReverseGeocodeResult } from './placeWords';
import { fromBigDataCloud, fromDevice, fromNominatim } from './providers';

const unknown: ReverseGeocodeResult = { name: '当前位置', address: '附近位置' };
const limitMs = 4500;

/** Words for a point. Several services are asked at once, and the first that knows something is heard. */
export class ReverseGeocodeService {
  constructor(
    private readonly clock: Clock,
    private readonly http: HttpTransport,
    private readonly device: DevicePosition,
  ) {}

  /** Never fails. The point is in WGS-84. */
  lookup(lat: number, lng: number): Promise<ReverseGeocodeResult> {
    const point = { lat, lng };
    const answers = [
      fromBigDataCloud(this.http, point),
      fromNominatim(this.http, point),
      fromDevice(this.device, point),
    ];
    const usable = answers.map(async (answer) => {
      const result = normalize(await answer);
      if (!result) throw new Error('nothing is known');
      return result;
    });
    const first = Promise.any(usable).catch(() => unknown);
    return withTimeLimit(this.clock, limitMs, first, unknown);
  }
}

/**
 * Shifts a position by an offset made of polynomial and sine terms, and leaves points outside a
 * rectangle around China as they are. `north` and `east` are metres, built on a shared part and
 * counted from 105° east, 35° north; the return value turns them into degrees.
 */
const { PI, abs, cos, sin, sqrt } = Math;

/** From what devices tell (WGS-84) to what maps of China are drawn in (GCJ-02). */
export function toMapCoordinates(lat: number, lng: number): { lat: number; lng: number } {
  if (lng < 72.004 || lng > 137.8347 || lat < 0.8293 || lat > 55.8271) return { lat, lng };
  const [x, y] = [lng - 105, lat - 35];
  const wave = (size: number, angle: number) => (size * sin(angle * PI) * 2) / 3;
  const common = 0.1 * x * y + wave(20, 6 * x) + wave(20, 2 * x);
  const north =
    common -
    100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.2 * sqrt(abs(x)) +
    wave(20, y) +
    wave(40, y / 3) +
    wave(160, y / 12) +
    wave(320, y / 30);
  const east =
    common +
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * sqrt(abs(x)) +
    wave(20, x) +
    wave(40, x / 3) +
    wave(150, x / 12) +
    wave(300, x / 30);
  const phi = (lat / 180) * PI;
  const flatness = 1 - 0.006693421622965943 * sin(phi) ** 2;
  const metresPerDegree = (6_378_245 / sqrt(flatness) / 180) * PI;
  // A degree of latitude follows the ellipsoid's curve along the meridian, hence the extra
  // factors; a degree of longitude shrinks with the cosine of the latitude.
  return {
    lat: lat + (north * flatness) / (metresPerDegree * (1 - 0.006693421622965943)),
    lng: lng + east / (metresPerDegree * cos(phi)),
  };
}

/** Latitude and longitude in degrees. */
export type Point = readonly [lat: number, lng: number];

const a = 6378245;
const ee = 0.006693421622965943;
const { PI, abs, cos, sin, sqrt } = Math;

/**
 * Locations are kept and sent in WGS-84. Maps of mainland China are drawn in GCJ-02, which lies some hundred metres
 * off; outside of China both are the same.
 */
export const ChinaCoord = {
  wgs84ToGcj02(lat: number, lng: number): Point {
    if (isOutsideChina(lat, lng)) return [lat, lng];
    const [dLat, dLng] = delta(lat, lng);
    return [lat + dLat, lng + dLng];
  },

  /** Takes the offset at the shifted point, which is right to within a metre. */
  gcj02ToWgs84(lat: number, lng: number): Point {
    if (isOutsideChina(lat, lng)) return [lat, lng];
    const [dLat, dLng] = delta(lat, lng);
    return [lat - dLat, lng - dLng];
  },
};

/** Whether a message's coordinates name a place: they may be anything, and both are zero where there is none. */
export function isPlace(lat: number, lng: number): boolean {
  return abs(lat) <= 90 && abs(lng) <= 180 && (lat !== 0 || lng !== 0);
}

/** The shortest text that reads back as the same number, with at least one decimal. */
export function decimalText(value: number): string {
  return Number.isInteger(value) ? value.toFixed(1) : String(value);
}

function isOutsideChina(lat: number, lng: number): boolean {
  return lng < 72.004 || lng > 137.8347 || lat < 0.8293 || lat > 55.8271;
}

function delta(lat: number, lng: number): Point {
  const x = lng - 105;
  const y = lat - 35;
  const phi = (lat / 180) * PI;
  const m = 1 - ee * sin(phi) ** 2;
  return [
    (transformLat(x, y) * 180) / (((a * (1 - ee)) / (m * sqrt(m))) * PI),
    (transformLng(x, y) * 180) / ((a / sqrt(m)) * cos(phi) * PI),
  ];
}

const ripples = (x: number) => ((20 * sin(6 * PI * x) + 20 * sin(2 * PI * x)) * 2) / 3;

function transformLat(x: number, y: number): number {
  return (
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * sqrt(abs(x)) +
    ripples(x) +
    ((20 * sin(PI * y) + 40 * sin((PI * y) / 3)) * 2) / 3 +
    ((160 * sin((PI * y) / 12) + 320 * sin((PI * y) / 30)) * 2) / 3
  );
}

function transformLng(x: number, y: number): number {
  return (
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * sqrt(abs(x)) +
    ripples(x) +
    ((20 * sin(PI * x) + 40 * sin((PI * x) / 3)) * 2) / 3 +
    ((150 * sin((PI * x) / 12) + 300 * sin((PI * x) / 30)) * 2) / 3
  );
}

/** What both map pages share: how they start, and how they talk with the app around them. */

/** Draws maps for one page of the app. All coordinates are the map's own. */
interface MapFunctions {
  __vemoMoveTo(lat: number, lng: number, zoom?: number): void;
  __vemoSetMyLoc(lat: number, lng: number): void;
  __vemoClearMyLoc(): void;
}

const names: readonly string[] = ['__vemoMoveTo', '__vemoSetMyLoc', '__vemoClearMyLoc'];

// A map may run scripts of others. They must not run as a part of the app, whose origin holds the session.
if (self.origin !== 'null') throw new Error('maps run in a frame without an origin only');

const given = new URLSearchParams(location.hash.slice(1));

function numberOf(name: string, otherwise: number): number {
  const value = Number.parseFloat(given.get(name) ?? '');
  return Number.isFinite(value) ? value : otherwise;
}

export const start = {
  lat: numberOf('lat', 39.9),
  lng: numberOf('lng', 116.4),
  zoom: numberOf('zoom', 16),
  isInteractive: given.get('interactive') !== 'false',
  hasPin: given.get('pin') !== 'false',
  key: given.get('key') ?? '',
};

type MapMessage =
  | { type: 'started' }
  | { type: 'ready' }
  | { type: 'moving'; value: boolean }
  | { type: 'center'; lat: number; lng: number; zoom: number };

export function post(message: MapMessage): void {
  parent.postMessage(JSON.stringify(message), '*');
}

post({ type: 'started' });

/** From now on the app around may call them. */
export function offer(functions: MapFunctions): void {
  addEventListener('message', ({ source, data }: MessageEvent<{ run: string; args: number[] }>) => {
    if (source !== parent || !names.includes(data.run)) return;
    functions[data.run as keyof MapFunctions](...(data.args as [number, number, number]));
  });
  post({ type: 'ready' });
}

/** A drop whose tip stays at the middle of the map. */
export function addPin(width: number, height: number, shadow: string): HTMLElement {
  const pin = document.createElement('div');
  pin.id = 'pin';
  pin.style.cssText = `width:${width}px;height:${height}px;filter:drop-shadow(${shadow})`;
  pin.innerHTML = `<svg viewBox="0 0 36 48" width="100%" height="100%">
<path fill="#07C160" d="M18 48C14 38 2 29 2 16.5a16 16 0 0 1 32 0C34 29 22 38 18 48Z"/>
<circle cx="18" cy="16" r="6.5" fill="#fff"/></svg>`;
  pin.hidden = !start.hasPin;
  document.body.append(pin);
  return pin;
}

export const mapBox = document.getElementById('map')!;

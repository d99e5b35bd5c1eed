/*
 * Runs the interactive or still map inside its frame on the map service's GL script. The script is
 * added with the key from the start values, and a timer waits for its global object before the map
 * is made. From then on the user's moves go out as messages, and the app's calls come in through
 * the offered functions.
 */
import { mapServices } from '../map/mapServices';
import { addPin, mapBox, offer, post, start } from './page';

/** What is used of the map service's script. */
interface GlMaps {
  LatLng: new (lat: number, lng: number) => LatLng;
  Map: new (box: HTMLElement, options: object) => GlMap;
  MultiMarker: new (options: object) => { setMap(map: null): void };
  MarkerStyle: new (options: object) => object;
  constants: {
    DEFAULT_CONTROL_ID: { ZOOM: string };
    CONTROL_POSITION: { BOTTOM_RIGHT: unknown };
  };
}

interface LatLng {
  getLat(): number;
  getLng(): number;
}

interface GlMap {
  on(event: 'panstart' | 'panend', listener: () => void): void;
  getCenter(): LatLng;
  setCenter(center: LatLng): void;
  getZoom(): number;
  setZoom(zoom: number): void;
  getControl(id: string): { setPosition(position: unknown): void } | undefined;
}

/**
 * Encoded as a data address, since the characters # and < can't stand raw in it.
 */
const dot = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="18" height="18"><circle cx="9" cy="9" r="8" fill="#1AAD19" stroke="#fff" stroke-width="2"/></svg>',
)}`;

/**
 * Hidden until the map exists, whatever the start values say; show() then applies their choice.
 */
const pin = addPin(40, 52, '0 2px 4px #0000004d');
pin.hidden = true;
pin.style.transition = 'translate .12s ease-out';

const script = document.createElement('script');
script.src = `${mapServices.glScript}?v=1.exp&key=${encodeURIComponent(start.key)}`;
document.head.append(script);
// The script loads others behind it, and its object appears when the last one has come.
const waiting = setInterval(() => {
  // Looked up anew at each tick. The object may appear before its Map does, so both are needed
  // before the timer stops.
  const { TMap } = globalThis as { TMap?: GlMaps };
  if (!TMap?.Map) return;
  clearInterval(waiting);
  show(TMap);
}, 40);

function show(maps: GlMaps): void {
  const { isInteractive } = start;
  const map = new maps.Map(mapBox, {
    center: new maps.LatLng(start.lat, start.lng),
    zoom: start.zoom,
    pitch: 0,
    rotation: 0,
    viewMode: '2D',
    showControl: false,
    draggable: isInteractive,
    scrollable: isInteractive,
    doubleClickZoom: isInteractive,
  });
  // Placing the zoom control is optional. An error here must not keep the map from being offered
  // to the app.
  try {
    const { DEFAULT_CONTROL_ID, CONTROL_POSITION } = maps.constants;
    map.getControl(DEFAULT_CONTROL_ID.ZOOM)?.setPosition(CONTROL_POSITION.BOTTOM_RIGHT);
  } catch {
    // There is no such control.
  }
  pin.hidden = !start.hasPin;

  const postCenter = () => {
    const center = map.getCenter();
    post({ type: 'center', lat: center.getLat(), lng: center.getLng(), zoom: map.getZoom() });
  };
  map.on('panstart', () => {
    // Lifts the pin by 12 pixels during a move. The page's style centres it with transform, a
    // separate property, so clearing translate drops it back onto the exact middle.
    pin.style.translate = '0 -12px';
    post({ type: 'moving', value: true });
  });
  map.on('panend', () => {
    pin.style.translate = '';
    post({ type: 'moving', value: false });
    postCenter();
  });

  let me: { setMap(map: null): void } | undefined;
  offer({
    __vemoMoveTo(lat, lng, zoom) {
      map.setCenter(new maps.LatLng(lat, lng));
      if (zoom !== undefined) map.setZoom(zoom);
    },
    __vemoSetMyLoc(lat, lng) {
      // The old marker is taken off first, or each new position would leave another dot behind.
      me?.setMap(null);
      me = new maps.MultiMarker({
        map,
        styles: { dot: new maps.MarkerStyle({ width: 18, height: 18, anchor: { x: 9, y: 9 }, src: dot }) },
        geometries: [{ id: 'me', styleId: 'dot', position: new maps.LatLng(lat, lng) }],
      });
    },
    __vemoClearMyLoc: () => me?.setMap(null),
  });
  // The app hears the first centre without any move by the user, shortly after the ready message
  // that offer() has posted.
  setTimeout(postCenter, 120);
}

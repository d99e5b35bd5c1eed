/*
 * Runs the map inside its frame with Leaflet and picture tiles, for which no key is read. Moves
 * begun by the user are posted to the app, while those the app asks for through the offered
 * functions stay silent. Two flags keep them apart: one says who acted last, the other whether a
 * move was announced and still has to be ended.
 */
import { type CircleMarker, circleMarker, map as createMap, tileLayer } from 'leaflet';
import leafletCss from 'leaflet/dist/leaflet.css?inline';
import { mapServices, tilePath } from '../map/mapServices';
import { addPin, mapBox, offer, post, start } from './page';

const style = document.createElement('style');
style.textContent = leafletCss;
document.head.append(style);

addPin(36, 48, '0 2px 3px #00000047');

const { isInteractive } = start;
const map = createMap(mapBox, {
  zoomControl: false,
  attributionControl: false,
  dragging: isInteractive,
  touchZoom: isInteractive,
  scrollWheelZoom: isInteractive,
  doubleClickZoom: isInteractive,
}).setView([start.lat, start.lng], start.zoom);
tileLayer(mapServices.tiles + tilePath, { subdomains: '1234', maxZoom: 18 }).addTo(map);

/** Only the user's own moves are told: the app knows where it has moved the map itself. */
let isByUser = false;
let isMoving = false;
// Listening in the capture phase sets the flag before Leaflet's own handlers on the map can start
// a move.
for (const type of ['pointerdown', 'touchstart', 'wheel', 'dblclick', 'keydown'])
  mapBox.addEventListener(type, () => (isByUser = true), { capture: true, passive: true });

map.on('movestart', () => {
  if (!isByUser) return;
  isMoving = true;
  post({ type: 'moving', value: true });
});
map.on('moveend', () => {
  if (endMove()) post({ type: 'center', ...map.getCenter(), zoom: map.getZoom() });
});

function endMove(): boolean {
  if (!isMoving) return false;
  isMoving = false;
  post({ type: 'moving', value: false });
  return true;
}

let me: CircleMarker | undefined;
offer({
  __vemoMoveTo(lat, lng, zoom = map.getZoom()) {
    // Order matters: a user's move under way is ended first, without a centre, and the flag is
    // cleared before setView fires its own move events.
    endMove();
    isByUser = false;
    map.setView([lat, lng], zoom);
  },
  __vemoSetMyLoc(lat, lng) {
    me?.remove();
    me = circleMarker([lat, lng], {
      radius: 8,
      color: '#fff',
      weight: 2,
      fillColor: '#1AAD19',
      fillOpacity: 1,
    }).addTo(map);
  },
  __vemoClearMyLoc: () => me?.remove(),
});

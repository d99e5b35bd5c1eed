/* The part of the map service's script that the app uses, drawn by Leaflet, which stands before this. */
{
  const L = globalThis.L;
  const latLng = ({ lat, lng }) => [lat, lng];

  class LatLng {
    constructor(lat, lng) {
      Object.assign(this, { lat, lng });
    }
    getLat() {
      return this.lat;
    }
    getLng() {
      return this.lng;
    }
  }

  class GlMap {
    constructor(box, { center, zoom, draggable, scrollable, doubleClickZoom }) {
      this.map = L.map(box, {
        zoomControl: false,
        attributionControl: false,
        dragging: draggable,
        touchZoom: scrollable,
        scrollWheelZoom: scrollable,
        doubleClickZoom,
      }).setView(latLng(center), zoom);
      L.tileLayer('/api/maps/appmaptile?x={x}&y={y}&z={z}', { maxZoom: 18 }).addTo(this.map);
    }
    on(event, listener) {
      // A drag ends when the map has come to rest.
      if (event === 'panstart') this.map.on('dragstart', listener);
      else this.map.on('dragstart', () => this.map.once('moveend', listener));
    }
    getCenter() {
      const { lat, lng } = this.map.getCenter();
      return new LatLng(lat, lng);
    }
    setCenter(center) {
      this.map.setView(latLng(center));
    }
    getZoom() {
      return this.map.getZoom();
    }
    setZoom(zoom) {
      if (zoom !== this.map.getZoom()) this.map.setZoom(zoom);
    }
    getControl() {}
  }

  class MarkerStyle {
    constructor(style) {
      Object.assign(this, style);
    }
  }

  class MultiMarker {
    constructor({ map, styles, geometries }) {
      this.markers = geometries.map(({ styleId, position }) => {
        const { src, width, height, anchor } = styles[styleId];
        const icon = L.icon({ iconUrl: src, iconSize: [width, height], iconAnchor: [anchor.x, anchor.y] });
        return L.marker(latLng(position), { icon, interactive: false }).addTo(map.map);
      });
    }
    setMap() {
      for (const marker of this.markers) marker.remove();
    }
  }

  globalThis.TMap = {
    LatLng,
    Map: GlMap,
    MarkerStyle,
    MultiMarker,
    constants: { DEFAULT_CONTROL_ID: { ZOOM: 'zoom' }, CONTROL_POSITION: { BOTTOM_RIGHT: 8 } },
  };
}

import { useState } from 'react';
import { systemClock, usePageState, useStore } from '@/base';
import { usePage } from '@/nav';
import { devicePosition, httpTransport, vibration } from '@/platform';
import { imApi } from '@/service';
import { Spinner, VemoToast } from '@/ui';
import { ReverseGeocodeService } from '../geocode/ReverseGeocodeService';
import { ChatLeafletMap, MapWaiting } from '../map/ChatLeafletMap';
import { ChatLeafletMapController } from '../map/MapFrame';
import { tencentMapKeyStore } from '../map/TencentMapKeyStore';
import css from './ChatLocationPickPage.module.css';
import { ChatLocationPickPageState } from './ChatLocationPickPageState';
import { MyLocationIcon } from './MyLocationIcon';
import { PlaceList } from './PlaceList';
import { PlaceSearch } from './PlaceSearch';
import type { ChatLocationPayload } from './PoiItem';

const geocoder = new ReverseGeocodeService(systemClock, httpTransport, devicePosition);

/** Lets the user choose a place on the map, near it or by its name; see the route. */
export default function ChatLocationPickPage() {
  const page = usePage<ChatLocationPayload>();
  const [map] = useState(() => new ChatLeafletMapController());
  const places = usePageState(
    () =>
      new ChatLocationPickPageState({
        clock: systemClock,
        keys: tencentMapKeyStore,
        map,
        locate: () => devicePosition.locate(),
        mapStatus: () => imApi.mapStatus(),
        mapNearby: (lat, lng) => imApi.mapNearby(lat, lng),
        mapSearch: (keyword, lat, lng) => imApi.mapSearch(keyword, lat, lng),
        lookup: (lat, lng) => geocoder.lookup(lat, lng),
        toast: (message) => VemoToast.show(message),
        close(place) {
          vibration.vibrate(10);
          page.close(place);
        },
      }),
  );
  const { bootstrapped, locating } = useStore(places, (state) => state);
  const canSend = useStore(places, () => places.canSend);

  return (
    <div className={css.page}>
      <div className={css.map}>
        {bootstrapped ? (
          <ChatLeafletMap
            controller={map}
            lat={places.center[0]}
            lng={places.center[1]}
            onReady={() => places.onMapReady()}
            onCenterChanged={(lat, lng) => places.onCenterChanged(lat, lng)}
            onMovingChanged={(isMoving) => places.onMapMoving(isMoving)}
          />
        ) : (
          <MapWaiting />
        )}
        {locating && (
          <div className={css.locating}>
            <Spinner color="#fff" label="正在定位" />
          </div>
        )}
        <div className={css.bar}>
          <button type="button" className={css.cancel} onClick={page.back}>
            取消
          </button>
          <button
            type="button"
            className={css.send}
            // It stays tappable to say what is missing.
            aria-disabled={!canSend}
            onClick={() => places.send()}
          >
            发送
          </button>
        </div>
        <button
          type="button"
          aria-label="回到我的位置"
          className={css.locate}
          disabled={locating}
          onClick={() => void places.locate()}
        >
          <MyLocationIcon size={22} />
        </button>
      </div>
      <div className={css.panel}>
        <PlaceSearch places={places} />
        <PlaceList places={places} />
      </div>
    </div>
  );
}

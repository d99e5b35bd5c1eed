import { useEffect, useState } from 'react';
import type { ParamsOf } from '@/nav';
import { otherApps } from '@/platform';
import { AppBarButton, LocationIcon, Page, VemoToast } from '@/ui';
import { ChatLeafletMap, MapWaiting } from '../map/ChatLeafletMap';
import { loadMapKey } from '../map/loadMapKey';
import { ChatLeafletMapController } from '../map/MapFrame';
import { openInMaps } from '../map/openInMaps';
import { tencentMapKeyStore } from '../map/TencentMapKeyStore';
import css from './ChatLocationViewPage.module.css';

/** A place that somebody sent, on the map; see the route. */
export default function ChatLocationViewPage(place: ParamsOf<'location-view'>) {
  const { lat, lng } = place;
  const title = place.name.trim() || '位置';
  const address = place.address.trim();
  const [map] = useState(() => new ChatLeafletMapController());
  const isBooted = useMapKey();

  const navigate = async () => {
    if (!(await openInMaps(otherApps, lat, lng, title))) VemoToast.show('无法打开地图应用');
  };

  return (
    <Page
      title="位置"
      background="var(--vemo-cell-bg)"
      actions={
        <AppBarButton className={css.navigate} onClick={() => void navigate()}>
          导航
        </AppBarButton>
      }
      footer={
        <div className={css.card}>
          <span className={css.icon}>
            <LocationIcon size={24} />
          </span>
          <span className={css.words}>
            <strong>{title}</strong>
            {address && address !== title && <small>{address}</small>}
          </span>
        </div>
      }
    >
      {isBooted ? (
        <ChatLeafletMap controller={map} lat={lat} lng={lng} onReady={() => map.moveTo(lat, lng)} />
      ) : (
        <MapWaiting />
      )}
    </Page>
  );
}

/** False until it is known whether there is a key, which decides on the map. */
function useMapKey(): boolean {
  const [isKnown, setKnown] = useState(tencentMapKeyStore.state.jsKey !== '');
  useEffect(() => {
    void loadMapKey().then(() => setKnown(true));
  }, []);
  return isKnown;
}

import { useState } from 'react';
import { useStore } from '@/base';
import type { BubbleProps } from '@/bubbles';
import { LocationIcon } from '@/ui';
import { isPlace } from '../map/ChinaCoord';
import { staticMapUrl, tileUrl } from '../map/staticMap';
import { tencentMapKeyStore } from '../map/TencentMapKeyStore';
import css from './LocationBubble.module.css';

export function LocationBubble({ message }: BubbleProps) {
  const { locationLat: lat, locationLng: lng, locationAddress: address } = message;
  const name = message.locationName || '位置';
  return (
    <span className={css.card}>
      {isPlace(lat, lng) ? (
        <LocationMapThumb lat={lat} lng={lng} />
      ) : (
        <span className={css.nowhere}>
          <LocationIcon size={36} />
        </span>
      )}
      <span className={css.words}>
        <span className={css.name}>{name}</span>
        {address && address !== name && <small>{address}</small>}
      </span>
    </span>
  );
}

/** A picture of the map around the place. */
function LocationMapThumb({ lat, lng }: { lat: number; lng: number }) {
  const key = useStore(tencentMapKeyStore, (state) => state.jsKey.trim());
  /** The addresses that gave no picture. */
  const [failed, setFailed] = useState<readonly string[]>([]);
  const tile = tileUrl(lat, lng);
  const candidates = key ? [staticMapUrl(lat, lng, key, devicePixelRatio), tile] : [tile];
  const address = candidates.find((candidate) => !failed.includes(candidate));
  return (
    <span className={css.map}>
      {address && (
        <img src={address} alt="" draggable={false} onError={() => setFailed([...failed, address])} />
      )}
      {!key && <LocationIcon size={36} className={css.pin} />}
    </span>
  );
}

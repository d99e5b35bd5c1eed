import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import type { BubbleProps } from '@/bubbles';
import { LocationIcon } from '@/ui';
import { isPlace } from '../map/ChinaCoord';
import { loadMapKey } from '../map/loadMapKey';
import { staticMapUrl, tilesAround } from '../map/staticMap';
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

/** A picture of the map around the place, or the tiles that lie there. */
function LocationMapThumb({ lat, lng }: { lat: number; lng: number }) {
  const key = useStore(tencentMapKeyStore, (state) => state.jsKey.trim());
  const [failed, setFailed] = useState('');
  // The key may come while the tiles are on the screen. They stay until the picture covers them.
  const [beganWithTiles] = useState(!key);
  useEffect(() => void loadMapKey(), []);
  const picture = key && staticMapUrl(lat, lng, key, devicePixelRatio);
  const hasPicture = picture !== '' && picture !== failed;
  return (
    <span className={css.map}>
      {(beganWithTiles || !hasPicture) &&
        tilesAround(lat, lng, 220, 100).map(({ url, left, top }) => (
          <img
            key={url}
            src={url}
            alt=""
            className={css.tile}
            style={{ translate: `${left}px ${top}px` }}
            draggable={false}
          />
        ))}
      {beganWithTiles && <LocationIcon size={36} className={css.pin} />}
      {hasPicture && (
        <img
          src={picture}
          alt=""
          className={css.picture}
          draggable={false}
          onError={() => setFailed(picture)}
        />
      )}
    </span>
  );
}

/*
 * Draws a location message as a card with a small map, a name and an address. With a map key the
 * map is one static picture; without one, or when that picture fails, tiles are laid out instead.
 * Both kinds of picture go through the same hook, which hides a failed one and waits for a chance
 * to load it again.
 */
import { useEffect, useRef, useState } from 'react';
import { useStore } from '@/base';
import type { BubbleProps } from '@/bubbles';
import { brokenPictures, decodeImage, LocationIcon } from '@/ui';
import { isPlace } from '../map/ChinaCoord';
import { loadMapKey } from '../map/loadMapKey';
import { staticMapUrl, tilesAround } from '../map/staticMap';
import { tencentMapKeyStore } from '../map/TencentMapKeyStore';
import css from './LocationBubble.module.css';

export function LocationBubble({ message }: BubbleProps) {
  // The address is left out when it is empty or merely repeats the name.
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
  // A key of nothing but spaces counts as no key after trimming, and the tiles are drawn.
  const key = useStore(tencentMapKeyStore, (state) => state.jsKey.trim());
  // The key may come while the tiles are on the screen. They stay until the picture covers them.
  const [beganWithTiles] = useState(!key);
  useEffect(() => void loadMapKey(), []);
  // Stays an empty string without a key, which keeps the picture from being rendered and from
  // counting as broken.
  const address = key && staticMapUrl(lat, lng, key, devicePixelRatio);
  const picture = useMapPicture(address);
  return (
    <span className={css.map}>
      {(beganWithTiles || !address || picture.isBroken) &&
        tilesAround(lat, lng, 220, 100).map((tile) => <Tile key={tile.url} {...tile} />)}
      {beganWithTiles && <LocationIcon size={36} className={css.pin} />}
      {address && <img {...picture.attributes} alt="" className={css.picture} />}
    </span>
  );
}

function Tile({ url, left, top }: ReturnType<typeof tilesAround>[number]) {
  const { attributes } = useMapPicture(url);
  return <img {...attributes} alt="" className={css.tile} style={{ translate: `${left}px ${top}px` }} />;
}

/** One that can't be loaded leaves nothing to be seen, and tries again when other pictures do. */
function useMapPicture(address: string) {
  // The failed address is kept rather than a flag, so a new address starts unbroken without any
  // reset.
  const ref = useRef<HTMLImageElement>(null);
  const [broken, setBroken] = useState('');
  const isBroken = address !== '' && address === broken;
  useEffect(() => {
    // Registered just while broken. A successful decode clears the state, which gives the image
    // its source back; the returned function takes the entry out again when the address changes or
    // the picture leaves.
    if (!isBroken) return;
    const retry = async () => (await decodeImage(address)) && setBroken('');
    return brokenPictures.add(undefined, () => void retry(), ref.current);
  }, [isBroken, address]);
  const attributes = {
    ref,
    src: isBroken ? undefined : address,
    draggable: false,
    onError: () => setBroken(address),
  };
  return { isBroken, attributes };
}

/*
 * Shows a picked file through its shared object address, and a broken-image icon if the browser
 * can't show it. Loading, decoding and failing each end in state that names the address concerned,
 * so nothing has to be reset when another file is passed in.
 */
import { type CSSProperties, useState } from 'react';
import type { LocalFile } from '@/platform';
import { addressOf } from '../addressOf';
import { BrokenImageIcon } from '../icons/subjects';
import css from './VemoAssetImage.module.css';

interface VemoAssetImageProps {
  asset: LocalFile;
  fit?: CSSProperties['objectFit'];
}

/** A picture that the user picked, as large as the box around it. */
export function VemoAssetImage({ asset, fit = 'cover' }: VemoAssetImageProps) {
  const address = addressOf(asset.blob);
  // Holds the address that failed instead of a flag: a new asset has another address and gets its
  // own try.
  const [broken, setBroken] = useState('');
  // The ratio is width by height, so 4000 × 3000 gives about 1.33; a picture without a size of its
  // own gives 0 / 0, which falls back to 1.
  const [seen, setSeen] = useState({ address: '', ratio: 1 });
  const isSeen = seen.address === address;
  const isWhole = fit === 'contain';
  return (
    <span className={isWhole ? css.whole : css.asset}>
      {address === broken ? (
        <BrokenImageIcon size={28} color="#ffffff8a" />
      ) : (
        <img
          src={address}
          alt=""
          draggable={false}
          className={isSeen ? css.seen : undefined}
          style={{ objectFit: fit, ...(isSeen && isWhole && { '--ratio': seen.ratio }) }}
          // Before there is something to see, the ground would flash.
          onLoad={({ currentTarget: image }) =>
            void image.decode().then(
              () => setSeen({ address, ratio: image.naturalWidth / image.naturalHeight || 1 }),
              () => {},
            )
          }
          onError={() => setBroken(address)}
        />
      )}
    </span>
  );
}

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
  const [broken, setBroken] = useState('');
  return (
    <span className={css.asset}>
      {address === broken ? (
        <BrokenImageIcon size={28} color="#ffffff8a" />
      ) : (
        <img
          src={address}
          alt=""
          draggable={false}
          style={{ objectFit: fit }}
          onError={() => setBroken(address)}
        />
      )}
    </span>
  );
}

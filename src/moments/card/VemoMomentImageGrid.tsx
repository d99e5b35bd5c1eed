import { useEffect, useState } from 'react';
import { clamp } from '@/base';
import { openPictures } from '@/media';
import { BrokenImageIcon, Spinner, VemoCachedNetImage } from '@/ui';
import { fitPicture, gridOf } from './gridLayout';
import { pictureSizes } from './pictureSizes';
import css from './VemoMomentImageGrid.module.css';

interface VemoMomentImageGridProps {
  /** Addresses, nine at most. */
  pictures: readonly string[];
  /** The width that there is. */
  gridWidth: number;
}

/** A moment's pictures: one as large as it deserves, several as squares. A tap opens them. */
export function VemoMomentImageGrid({ pictures, gridWidth }: VemoMomentImageGridProps) {
  if (pictures.length === 0) return null;
  const room = clamp(gridWidth, 120, 520);
  const [first] = pictures;
  if (pictures.length === 1) return <SingleImage url={first!} maxWidth={Math.min(180, room)} />;
  const { cell, width } = gridOf(pictures.length, room);
  return (
    <div className={css.grid} style={{ width: width + 0.1 }}>
      {pictures.map((url, at) => (
        <Thumb
          key={at}
          url={url}
          label={`图片 ${at + 1}`}
          size={{ width: cell, height: cell }}
          onTap={() => void openPictures({ urls: pictures, initialIndex: at })}
        />
      ))}
    </div>
  );
}

function SingleImage({ url, maxWidth }: { url: string; maxWidth: number }) {
  const [, setMeasured] = useState('');
  useEffect(() => {
    let isWanted = true;
    if (!pictureSizes.peek(url)) void pictureSizes.measure(url).then(() => isWanted && setMeasured(url));
    return () => {
      isWanted = false;
    };
  }, [url]);
  return (
    <Thumb
      url={url}
      label="图片"
      size={fitPicture(pictureSizes.peek(url), maxWidth)}
      onTap={() => void openPictures({ urls: [url] })}
    />
  );
}

interface ThumbProps {
  url: string;
  label: string;
  size: { width: number; height: number };
  onTap: () => void;
}

function Thumb({ url, label, size, onTap }: ThumbProps) {
  return (
    <button type="button" className={css.thumb} style={size} aria-label={label} onClick={onTap}>
      <VemoCachedNetImage
        url={url}
        width="100%"
        height="100%"
        placeholder={<Spinner size={16} color="var(--vemo-text-secondary)" />}
        error={<BrokenImageIcon size={28} />}
      />
    </button>
  );
}

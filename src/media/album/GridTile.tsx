/*
 * One cell of the grid with two separate buttons: the picture opens the preview, the mark selects.
 * It holds no state and reports taps through its props.
 */
import { memo } from 'react';
import { AssetThumbnail } from './AssetThumbnail';
import css from './album.module.css';
import { formatVideoDuration } from './formatVideoDuration';
import type { PhotoAsset, PhotoLibrary } from './PhotoLibrary';

interface GridTileProps {
  library: PhotoLibrary;
  asset: PhotoAsset;
  /**
   * Its place among the album's loaded assets, which the preview starts from. Labels count from 1.
   */
  index: number;
  /** Its place in the selection, from 1 on; 0 when it isn't selected. */
  order: number;
  /**
   * Both handlers receive what was tapped, so the grid can share the same two functions among all
   * tiles.
   */
  onToggle: (asset: PhotoAsset) => void;
  onPreview: (index: number) => void;
}

/**
 * Memo compares the props one by one. Taking out the second of five chosen assets changes the
 * order of four tiles, and the others aren't rendered again.
 */
export const GridTile = memo(function GridTile(props: GridTileProps) {
  const { library, asset, index, order, onToggle, onPreview } = props;
  const kind = asset.isVideo ? '视频' : '图片';
  return (
    <div className={css.tile}>
      <button
        type="button"
        className={css.picture}
        aria-label={`预览${kind} ${index + 1}`}
        onClick={() => onPreview(index)}
      >
        <AssetThumbnail library={library} id={asset.id} />
        {asset.isVideo && <span className={css.duration}>{formatVideoDuration(asset.seconds)}</span>}
      </button>
      <button
        type="button"
        className={css.markArea}
        aria-label={`选择${kind} ${index + 1}`}
        aria-pressed={order > 0}
        onClick={() => onToggle(asset)}
      >
        <span className={css.mark} data-digits={String(order).length}>
          {order || ''}
        </span>
      </button>
    </div>
  );
});

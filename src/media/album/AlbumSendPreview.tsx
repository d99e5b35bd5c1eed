/*
 * Pages sideways through the album's loaded assets, lets them be selected, edited or marked to go
 * as taken, and ends by handing a selection back. The scroll position leads: each scroll becomes a
 * page number for the preview store, whose state then decides which slots are filled. A filled
 * slot holds a PreviewImage, which lays the full file over a thumbnail. Selecting and editing go
 * through the store, and the opener applies the result it gets from onClose.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from '@/base';
import type { LocalFile } from '@/platform';
import { BackButton, CheckIcon, VemoAssetImage } from '@/ui';
import type { AlbumPreviewStore } from './AlbumPreviewStore';
import css from './AlbumSendPreview.module.css';
import { AssetThumbnail } from './AssetThumbnail';
import album from './album.module.css';
import type { Selection } from './ChatPickedImage';
import { formatVideoDuration } from './formatVideoDuration';
import { OriginalSwitch } from './OriginalSwitch';
import type { PhotoAsset, PhotoLibrary } from './PhotoLibrary';
import { PinchZoom } from './PinchZoom';

interface AlbumSendPreviewProps {
  preview: AlbumPreviewStore;
  /**
   * Called on the way back as well as for sending. ChatAlbumPickerPage adopts the selection in
   * both cases, and closes itself with the items when isSending is true.
   */
  onClose: (result: { selection: Selection; isSending: boolean }) => void;
}

/** The album, one picture at a time. */
export function AlbumSendPreview({ preview, onClose }: AlbumSendPreviewProps) {
  // The index limits what is mounted: at 5, slots 4, 5 and 6 hold a PreviewImage and the other
  // slots are empty divs that keep their place in the row.
  const { index, selection } = useStore(preview, (state) => state);
  const { assets, total } = useStore(preview.album, (state) => state);
  const { library } = preview.album;
  // Read straight from the store, not through useStore, so they are fresh because a change of
  // index or selection above renders this component again.
  const { asset, item } = preview;
  const pager = useRef<HTMLDivElement>(null);

  // Moves the scroller and not the store: the scroll event that follows calls preview.show. With a
  // width of 390, page 3 sets scrollLeft to 1170, and Math.round(1170 / 390) gives 3 again.
  const jumpTo = (page: number) => {
    const element = pager.current!;
    element.scrollLeft = page * element.clientWidth;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: later the pager leads.
  useLayoutEffect(() => jumpTo(index), []);

  // The strip follows the Map's order, which is the order of choosing. The send button shows 1
  // when nothing is selected, since size 0 falls through to 1. Going back reads the selection from
  // the store at the moment of the click.
  return (
    <div className={css.page} data-testid="album-preview">
      <div
        ref={pager}
        className={css.pager}
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) =>
          preview.show(Math.round(scrollLeft / clientWidth))
        }
      >
        {assets.map((shown, at) => (
          <div key={shown.id} className={css.slot}>
            {Math.abs(at - index) <= 1 && (
              <PreviewImage
                library={library}
                asset={shown}
                editedFile={selection.get(shown.id)?.editedFile}
              />
            )}
          </div>
        ))}
      </div>

      <header className={css.top}>
        <BackButton onClick={() => onClose({ selection: preview.state.selection, isSending: false })} />
        <span>
          {index + 1}/{total}
        </span>
        <button
          type="button"
          className={css.select}
          aria-pressed={selection.has(asset.id)}
          onClick={() => preview.toggleSelect()}
        >
          <span className={css.mark}>{selection.has(asset.id) && <CheckIcon size={16} />}</span>
          选择
        </button>
      </header>

      <footer className={css.bottom}>
        {selection.size > 0 && (
          <div className={css.strip}>
            {[...selection.values()].map(({ assetId, editedFile }, at) => (
              <button
                key={assetId}
                type="button"
                className={assetId === asset.id ? css.current : css.thumbnail}
                aria-label={`已选 ${at + 1}`}
                onClick={() => jumpTo(assets.findIndex(({ id }) => id === assetId))}
              >
                {editedFile ? (
                  <VemoAssetImage asset={editedFile} />
                ) : (
                  <AssetThumbnail library={library} id={assetId} />
                )}
              </button>
            ))}
          </div>
        )}
        <div className={css.actions}>
          {asset.isVideo ? (
            <span className={css.noEdit} />
          ) : (
            <button type="button" className={css.edit} onClick={() => void preview.edit()}>
              编辑
            </button>
          )}
          {asset.isVideo ? (
            <span className={css.length}>{formatVideoDuration(asset.seconds)}</span>
          ) : (
            <OriginalSwitch isOn={item.original} onToggle={() => preview.toggleOriginal()} />
          )}
          <button
            type="button"
            className={album.send}
            onClick={() => onClose({ selection: preview.forSending(), isSending: true })}
          >
            发送({selection.size || 1})
          </button>
        </div>
      </footer>
    </div>
  );
}

interface PreviewImageProps {
  library: PhotoLibrary;
  asset: PhotoAsset;
  editedFile: LocalFile | undefined;
}

/**
 * Mounted only near the current page, so a picture that was paged away by two or more is asked for
 * again on return.
 */
function PreviewImage({ library, asset: { id, isVideo, seconds }, editedFile }: PreviewImageProps) {
  // Isn't cleared when the id changes. The pager keys its slots by asset id, so each asset gets a
  // state of its own.
  const [original, setOriginal] = useState<LocalFile>();
  useEffect(() => {
    // A video is shown by its thumbnail alone, so its file isn't fetched for the preview.
    if (isVideo) return;
    let isWanted = true;
    // Asks for the picture as it was taken. A refused or failed read leaves `original` undefined,
    // and the thumbnail stays on view.
    void library.file(id, true).then(
      (file) => isWanted && setOriginal(file),
      () => {},
    );
    // The read can't be cancelled, so a late answer is dropped here once the slot is gone or shows
    // something else.
    return () => {
      isWanted = false;
    };
  }, [library, id, isVideo]);

  if (isVideo)
    return (
      <div className={css.video}>
        <AssetThumbnail library={library} id={id} fit="contain" />
        <svg className={css.play} viewBox="0 0 64 64" aria-hidden="true">
          <circle cx="32" cy="32" r="30" fill="none" stroke="currentColor" strokeWidth="3" />
          <path d="M26 20v24l20-12Z" fill="currentColor" />
        </svg>
        <span className={css.seconds}>{formatVideoDuration(seconds)}</span>
      </div>
    );
  // The edited file wins even if the original arrives later. The thumbnail is left out in that
  // case, because it would show the picture from before the edit.
  const shown = editedFile ?? original;
  return (
    <PinchZoom>
      {/* Stays below, so that there is something to see while the large picture is decoded. */}
      {!editedFile && <AssetThumbnail library={library} id={id} fit="contain" />}
      {shown && <VemoAssetImage asset={shown} fit="contain" />}
    </PinchZoom>
  );
}

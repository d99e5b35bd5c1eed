/*
 * Runs the picking of pictures and videos for a chat, from loading the album to closing the page
 * with the chosen items. One AlbumStore holds the assets and the selection, and both the page and
 * its virtualized grid draw from it. A tap on a tile's mark changes that store directly. A tap on
 * its picture opens a preview with a store of its own, whose selection is adopted when it closes.
 * Sending from either place ends in page.close with the items in the order of choosing.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { blackenSystemBars, CloseButton, PlusIcon, Spinner, VemoToast } from '@/ui';
import { openImageEditor } from '../editor/openImageEditor';
import { photoLibrary } from '../media';
import { AlbumPreviewStore } from './AlbumPreviewStore';
import { AlbumSendPreview } from './AlbumSendPreview';
import { AlbumStore } from './AlbumStore';
import css from './album.module.css';
import type { ChatPickedImage, Selection } from './ChatPickedImage';
import { GridTile } from './GridTile';
import { OriginalSwitch } from './OriginalSwitch';

const columns = 4;
const gapPx = 2;
const loadBeforeEndPx = 400;

const toast = (text: string) => VemoToast.show(text);

/** The device's pictures and videos to choose from, on black in both themes. */
export default function ChatAlbumPickerPage({ limit, chosen }: { limit: number; chosen: readonly string[] }) {
  const page = usePage<readonly ChatPickedImage[]>();
  // Created once for the life of the page, so a later change of limit has no effect on it.
  const [album] = useState(() => new AlbumStore(photoLibrary, limit, toast));
  const { isLoading, error, selection, isOriginal } = useStore(album, (state) => state);
  const count = selection.size;

  useEffect(blackenSystemBars, []);
  // The array itself is a dependency: a caller that passes a new one on a later render makes the
  // album load again.
  useEffect(() => {
    void album.load(chosen);
  }, [album, chosen]);

  // Goes through picked(), which applies the switch for originals to items that were chosen after
  // it was turned on.
  const send = () => page.close(album.picked());
  // Kept stable between renders because it reaches every GridTile, whose memo would otherwise be
  // useless.
  const preview = useCallback(
    async (index: number) => {
      // A fresh store for each opening, starting at the tapped index.
      const store = new AlbumPreviewStore(album, index, openImageEditor, toast, () => nav.watchTop());
      const result = await nav.show<{ selection: Selection; isSending: boolean }>(
        'page',
        (close) => <AlbumSendPreview preview={store} onClose={close} />,
        { transition: 'fade' },
      );
      // Without a result the album keeps the selection it had.
      if (!result) return;
      album.adopt(result.selection);
      // Sends the preview's items as they came, not album.picked(), since the preview has already
      // settled what goes.
      if (result.isSending) page.close([...result.selection.values()]);
    },
    [album, page],
  );

  return (
    <div className={css.page} data-testid="album">
      <header className={css.top}>
        <CloseButton onClick={page.back} />
        <h1>图片和视频</h1>
        {count > 0 && (
          <button type="button" className={css.topSend} onClick={send}>
            发送({count})
          </button>
        )}
      </header>
      {isLoading ? (
        <div className={css.message}>
          <Spinner color="var(--vemo-brand)" />
        </div>
      ) : error ? (
        <p className={css.message}>{error}</p>
      ) : (
        <AlbumGrid album={album} onPreview={preview} />
      )}
      {count > 0 && (
        <footer className={css.bottom}>
          <span className={css.count}>已选 {count} 个</span>
          <OriginalSwitch isOn={isOriginal} onToggle={() => album.toggleOriginal()} />
          <button type="button" className={css.send} onClick={send}>
            发送({count})
          </button>
        </footer>
      )}
    </div>
  );
}

function AlbumGrid({ album, onPreview }: { album: AlbumStore; onPreview: (index: number) => void }) {
  const { assets, selection } = useStore(album, (state) => state);
  // Turns the order of choosing into numbers for the tiles: with "7" chosen before "3", the map
  // holds 7 → 1 and 3 → 2.
  const orders = useMemo(() => new Map([...selection.keys()].map((id, at) => [id, at + 1])), [selection]);
  const area = useRef<HTMLDivElement>(null);
  // Stays 0 until the observer first reports, and the virtualizer gets no rows until then. The
  // side would be negative at that point: (0 - 10) / 4.
  const [width, setWidth] = useState(0);
  // The first tile fetches more where the album can't be listed.
  const first = album.library.choose ? 1 : 0;
  // Leaves a gap at both edges and between the tiles, five for four columns: a width of 390 gives
  // (390 - 10) / 4 = 95.
  const side = (width - gapPx * (columns + 1)) / columns;
  // The tile for adding takes a cell too, so 120 assets and that tile make 121 cells and 31 rows.
  const rows = useVirtualizer({
    count: width > 0 ? Math.ceil((assets.length + first) / columns) : 0,
    getScrollElement: () => area.current,
    // This is the true height and not a guess, as each row is drawn with the same side. Sizes are
    // cached, so a new side needs the call to measure() below.
    estimateSize: () => side,
    gap: gapPx,
    paddingStart: gapPx,
    paddingEnd: gapPx,
    overscan: 3,
  });
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setWidth(entry!.contentRect.width));
    observer.observe(area.current!);
    return () => observer.disconnect();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rows are measured by the side.
  useEffect(() => rows.measure(), [side]);
  // One function for all tiles, which pass their own asset, so that memo can skip the unchanged
  // ones.
  const toggle = useCallback((asset: Parameters<AlbumStore['toggle']>[0]) => album.toggle(asset), [album]);

  return (
    <div
      ref={area}
      className={css.area}
      onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
        // Fires for many scroll events in a row near the end. The loadMore method ignores calls
        // while a page is loading or when nothing is left.
        if (scrollHeight - clientHeight - scrollTop < loadBeforeEndPx) void album.loadMore();
      }}
    >
      <div style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map((row) => (
          <div
            key={row.key}
            className={css.row}
            style={{ height: side, transform: `translateY(${row.start}px)` }}
          >
            {row.index === 0 && first > 0 && (
              <button
                type="button"
                className={css.more}
                aria-label="添加图片和视频"
                onClick={() => void album.choose()}
              >
                <PlusIcon size={32} />
              </button>
            )}
            {Array.from({ length: columns }, (_, column) => row.index * columns + column - first)
              .filter((index) => index >= 0 && index < assets.length)
              .map((index) => {
                // With the adding tile, row 0 covers indexes -1 to 2 and row 1 covers 3 to 6. The
                // filter drops the -1 and whatever lies past the end, so the index is valid here.
                const asset = assets[index]!;
                return (
                  <GridTile
                    key={asset.id}
                    library={album.library}
                    asset={asset}
                    index={index}
                    order={orders.get(asset.id) ?? 0}
                    onToggle={toggle}
                    onPreview={onPreview}
                  />
                );
              })}
          </div>
        ))}
      </div>
    </div>
  );
}

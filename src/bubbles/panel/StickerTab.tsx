/*
 * Shows the account's stickers as a grid of buttons and hands the tapped one to `onSticker`. It
 * paints the same shared store as the manager page, so changes made there appear here without a
 * reload. The refresh button calls `reload`, which reads the device again even when the list is
 * already loaded, or joins a load that is still running.
 */
import { useEffect } from 'react';
import { errorText, longToastMs, useStore } from '@/base';
import { nav } from '@/nav';
import { PlusIcon, RefreshIcon, VemoToast } from '@/ui';
import type { CustomSticker } from './CustomSticker';
import { customStickerStore } from './CustomStickerStore';
import { StickerPicture } from './StickerPicture';
import css from './stickers.module.css';

interface StickerTabProps {
  uid: number;
  /**
   * Gets the store's own object, not just its address; its fields are read-only.
   */
  onSticker: (sticker: CustomSticker) => void;
}

export function StickerTab({ uid, onSticker }: StickerTabProps) {
  const items = useStore(customStickerStore, (state) => state.items);
  // Runs again when `uid` changes, and the store then empties the old account's list before it
  // reads the new one.
  useEffect(() => {
    customStickerStore.ensureLoaded(uid).catch(showError);
  }, [uid]);
  return (
    <div className={css.tab}>
      <div className={`${css.grid} ${css.panelGrid}`}>
        <button type="button" className={css.add} onClick={() => void nav.open('sticker-manager', { uid })}>
          <PlusIcon size={28} />
          添加管理
        </button>
        {items.map((sticker, at) => (
          <button
            key={sticker.id}
            type="button"
            className={css.sticker}
            aria-label={`表情 ${at + 1}`}
            onClick={() => onSticker(sticker)}
          >
            <StickerPicture url={sticker.url} />
          </button>
        ))}
      </div>
      <button
        type="button"
        className={css.refresh}
        aria-label="刷新"
        onClick={() => customStickerStore.reload(uid).catch(showError)}
      >
        <RefreshIcon size={22} />
      </button>
    </div>
  );
}

/**
 * Also gets the error that the store throws once for an unreadable list, after which the grid is
 * empty and usable.
 */
const showError = (error: unknown) => VemoToast.show(errorText(error), longToastMs);

/*
 * Lets the user add stickers to their own list and remove them. The page keeps no copy of the
 * list: it loads it into the shared store, paints the `items` from there, and sees a removal when
 * the store changes. What comes of an upload or a removal is told in a toast.
 */
import { useEffect, useState } from 'react';
import { errorText, longToastMs, useStore } from '@/base';
import { filePicker } from '@/platform';
import { AppBarButton, ClockIcon, Page, PlusIcon, Spinner, VemoToast } from '@/ui';
import { customStickerStore } from './CustomStickerStore';
import { StickerPicture } from './StickerPicture';
import css from './stickers.module.css';
import { uploadSticker } from './uploadSticker';

export default function StickerManagePage({ uid }: { uid: number }) {
  const items = useStore(customStickerStore, (state) => state.items);
  const [isEditing, setEditing] = useState(false);
  const [isUploading, setUploading] = useState(false);

  useEffect(() => {
    // Reads from the device only if the store shows another account or is still loading; otherwise
    // the list is used as it stands.
    customStickerStore.ensureLoaded(uid).catch(showError);
  }, [uid]);

  const add = async () => {
    const [picture] = await filePicker.pickFiles({ accept: 'image/*' });
    // Nothing was picked, so the page must not go into its uploading state.
    if (!picture) return;
    // Disables the add button and lays the veil over the page, so a second upload can't be started
    // from here meanwhile.
    setUploading(true);
    // `uploadSticker` resolves to the very text that the toast shows.
    VemoToast.show(await uploadSticker(uid, picture), longToastMs);
    setUploading(false);
  };

  // When the device refuses the change, the store has put the sticker back before `showError`
  // runs.
  const remove = (id: string) =>
    customStickerStore.remove(uid, id).then(() => VemoToast.show('已删除', longToastMs), showError);

  return (
    <Page
      title="我的表情"
      actions={
        <AppBarButton className={css.edit} onClick={() => setEditing(!isEditing)}>
          {isEditing ? '完成' : '整理'}
        </AppBarButton>
      }
    >
      <div className={`${css.grid} ${css.pageGrid}`}>
        <button type="button" className={css.add} disabled={isUploading} onClick={() => void add()}>
          {isUploading ? <ClockIcon size={28} /> : <PlusIcon size={28} />}
          添加管理
        </button>
        {items.map(({ id, url }, at) => (
          <div key={id} className={css.sticker}>
            <StickerPicture url={url} />
            {isEditing && (
              <button
                type="button"
                className={css.remove}
                aria-label={`删除表情 ${at + 1}`}
                onClick={() => void remove(id)}
              >
                <span />
              </button>
            )}
          </div>
        ))}
      </div>
      {isUploading && (
        <div className={css.veil}>
          <Spinner size={36} label="正在上传" />
        </div>
      )}
    </Page>
  );
}

/**
 * A const, so it exists only once the module has run this far; the effect and the handlers above
 * call it later than that.
 */
const showError = (error: unknown) => VemoToast.show(errorText(error), longToastMs);

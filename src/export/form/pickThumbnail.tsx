/*
 * Offers the sources for a record's picture and carries out the choice. Gallery and camera share
 * one path through the file picker and the recoder, while a picture from the chat is returned as
 * its address. The result is not stored here; the caller has to apply it.
 */
import { errorText } from '@/base';
import { nav } from '@/nav';
import { filePicker, imageCodec, recodePicture } from '@/platform';
import { CameraIcon, ImageIcon, UndoIcon, VemoToast } from '@/ui';
import type { Thumbnail } from '../draft/ChatExportDraft';
import css from './pickThumbnail.module.css';
import { showChoices } from './showChoices';
import { ThumbPreview } from './ThumbPreview';

/** Lets the user change a record's picture: the new one, null to have none, or undefined to leave it. */
export async function pickThumbnail(
  current: Thumbnail | undefined,
  pictures: readonly string[],
  picturesLabel: string,
): Promise<Thumbnail | null | undefined> {
  // A row whose condition fails is false, which showChoices skips: no chat pictures, no 'message'
  // row; no current picture, no 'clear' row.
  const choice = await showChoices('缩略图', [
    { value: 'gallery', label: '从相册选择', icon: ImageIcon },
    { value: 'camera', label: '拍照', icon: CameraIcon },
    pictures.length > 0 && {
      value: 'message',
      label: `${picturesLabel}（${pictures.length}）`,
      icon: ImageIcon,
    },
    current !== undefined && { value: 'clear', label: '恢复默认', icon: UndoIcon, isRed: true },
  ]);
  if (!choice) return undefined;
  if (choice === 'clear') return null;
  if (choice === 'message') return pickFromMessages(pictures);
  try {
    const [file] = await filePicker.pickFiles({ accept: 'image/*', camera: choice === 'camera' });
    // Without a picked file this is undefined, which leaves the picture as it was. The await has
    // to stay inside the try, or a failed recoding would get past the catch.
    return file && (await recodePicture(imageCodec, file, { quality: 88, maxWidth: 1280 }));
  } catch (error) {
    VemoToast.showSnackBar(`选择图片失败：${errorText(error)}`);
    return undefined;
  }
}

/**
 * Resolves to the chosen address itself. The addresses serve as React keys, so they have to be
 * distinct.
 */
function pickFromMessages(pictures: readonly string[]): Promise<string | undefined> {
  return nav.show<string>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        <h2>选择缩略图</h2>
        <div className={css.grid}>
          {pictures.map((url, index) => (
            <button key={url} type="button" aria-label={`图片 ${index + 1}`} onClick={() => close(url)}>
              <ThumbPreview source={url} />
            </button>
          ))}
        </div>
      </div>
    ),
    { label: '选择缩略图' },
  );
}

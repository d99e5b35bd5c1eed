import { nav } from '@/nav';
import { filePicker, imageCodec, type LocalFile, recodePicture } from '@/platform';
import { CameraIcon, ImageIcon, Sheet } from '@/ui';
import css from './ChoiceSheet.module.css';

/** A new picture or one from the library, small enough for an avatar. */
export async function pickAvatar(): Promise<LocalFile | undefined> {
  const source = await nav.show<'camera' | 'library'>(
    'sheet',
    (close) => (
      <Sheet>
        <button type="button" className={css.row} onClick={() => close('camera')}>
          <CameraIcon />
          拍照
        </button>
        <button type="button" className={css.row} onClick={() => close('library')}>
          <ImageIcon />
          从相册选择
        </button>
        <button type="button" className={`${css.row} ${css.cancel}`} onClick={() => close()}>
          取消
        </button>
      </Sheet>
    ),
    { label: '选择头像' },
  );
  if (!source) return undefined;
  const [file] = await filePicker.pickFiles({ accept: 'image/*', camera: source === 'camera' });
  return file && recodePicture(imageCodec, file, { quality: 85, maxWidth: 800 });
}

/*
 * Asks for the source in a sheet, then opens the file picker to match, and resolves to undefined
 * if no file comes of it.
 */
import { nav } from '@/nav';
import { filePicker, type LocalFile } from '@/platform';
import { CameraIcon, ImageIcon, Sheet, SheetCancel, SheetChoice } from '@/ui';

/** A new picture or one from the library. */
export async function pickAvatar(): Promise<LocalFile | undefined> {
  const source = await nav.show<'camera' | 'library'>(
    'sheet',
    (close) => (
      <Sheet>
        <SheetChoice icon={CameraIcon} onClick={() => close('camera')}>
          拍照
        </SheetChoice>
        <SheetChoice icon={ImageIcon} onClick={() => close('library')}>
          从相册选择
        </SheetChoice>
        <SheetCancel onClick={() => close()} />
      </Sheet>
    ),
    { label: '选择头像' },
  );
  // The cancel entry closes the sheet without a value, so the picker is not opened.
  if (!source) return undefined;
  // An empty list leaves `file` undefined, the same answer as cancelling the sheet.
  const [file] = await filePicker.pickFiles({ accept: 'image/*', camera: source === 'camera' });
  return file;
}

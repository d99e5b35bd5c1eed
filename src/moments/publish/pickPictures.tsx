import { nav } from '@/nav';
import { filePicker, type LocalFile } from '@/platform';
import { Sheet, SheetCancel, SheetChoice } from '@/ui';

/** New pictures or some of the device's. None when the user leaves without. */
export async function pickPictures(multiple: boolean): Promise<readonly LocalFile[]> {
  const picked = await nav.show<readonly LocalFile[]>(
    'sheet',
    (close) => {
      // The picker opens within the tap only.
      const pick = async (camera: boolean) =>
        close(await filePicker.pickFiles({ accept: 'image/*', camera, multiple: multiple && !camera }));
      return (
        <Sheet>
          <SheetChoice onClick={() => void pick(true)}>拍摄</SheetChoice>
          <SheetChoice onClick={() => void pick(false)}>从相册选择</SheetChoice>
          <SheetCancel onClick={() => close()} />
        </Sheet>
      );
    },
    { label: '添加图片' },
  );
  return picked ?? [];
}

import { nav } from '@/nav';
import { filePicker, type LocalFile } from '@/platform';
import css from './MomentPublishPage.module.css';

/** New pictures or some of the device's. None when the user leaves without. */
export async function pickPictures(multiple: boolean): Promise<readonly LocalFile[]> {
  const picked = await nav.show<readonly LocalFile[]>(
    'sheet',
    (close) => {
      // The picker opens within the tap only.
      const pick = async (camera: boolean) =>
        close(await filePicker.pickFiles({ accept: 'image/*', camera, multiple: multiple && !camera }));
      return (
        <div className={css.sheet}>
          <button type="button" onClick={() => void pick(true)}>
            拍摄
          </button>
          <button type="button" onClick={() => void pick(false)}>
            从相册选择
          </button>
          <button type="button" className={css.cancel} onClick={() => close()}>
            取消
          </button>
        </div>
      );
    },
    { label: '添加图片' },
  );
  return picked ?? [];
}

/*
 * Offers the album, the camera and, unless the default cover is shown already, the way back to it.
 * The feature flag comes first: if it is hidden, or the cover is busy, nothing happens; if it is
 * visible but not enabled, its tip is shown instead of the sheet.
 */
import { nav } from '@/nav';
import { filePicker, imageCodec, recodePicture } from '@/platform';
import { featureFlags } from '@/session';
import { CameraIcon, ImageIcon, Sheet, SheetChoice, TrashIcon, VemoSnack } from '@/ui';
import type { MomentCover } from './MomentCover';

/** Lets the user choose another picture for the top of the feed. */
export async function changeCover(cover: MomentCover): Promise<void> {
  if (!featureFlags.visible('moments_cover') || cover.state.isBusy) return;
  if (!featureFlags.enabled('moments_cover')) return VemoSnack.show(featureFlags.tip('moments_cover'));
  void featureFlags.markRedDotSeen('moments_cover');
  await nav.show('sheet', (close) => <CoverChoice cover={cover} close={() => close()} />, {
    label: '更换封面',
  });
}

function CoverChoice({ cover, close }: { cover: MomentCover; close: () => void }) {
  // The picker opens within the tap only.
  const pick = async (camera: boolean) => {
    const picking = filePicker.pickFiles({ accept: 'image/*', camera });
    // The sheet may go while the picker is open, as picking already holds the promise of its
    // result.
    close();
    const [picture] = await picking;
    // An empty list of files leaves picture undefined, and the cover stays as it is.
    if (picture)
      await cover.change(await recodePicture(imageCodec, picture, { quality: 88, maxWidth: 1920 }));
  };
  return (
    <Sheet>
      <SheetChoice icon={ImageIcon} onClick={() => void pick(false)}>
        从相册选择封面
      </SheetChoice>
      <SheetChoice icon={CameraIcon} onClick={() => void pick(true)}>
        拍照设置封面
      </SheetChoice>
      {cover.state.url && (
        <SheetChoice
          icon={TrashIcon}
          isRed
          onClick={() => {
            close();
            void cover.clear();
          }}
        >
          恢复默认封面
        </SheetChoice>
      )}
    </Sheet>
  );
}

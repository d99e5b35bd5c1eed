import { nav } from '@/nav';
import { PhoneIcon, Sheet, VemoToast, VideoIcon } from '@/ui';
import type { CallController, CallPeer } from '../CallController';
import css from './showCallMediaSheet.module.css';

/** Lets the user choose between voice and video, and calls. */
export async function showCallMediaSheet(call: CallController, peer: CallPeer): Promise<void> {
  if (peer.uid <= 0) return;
  const isOpenerThere = nav.watchTopPage();
  const media = await nav.show<'voice' | 'video'>(
    'sheet',
    (close) => (
      <Sheet>
        <button type="button" className={css.row} onClick={() => close('voice')}>
          <PhoneIcon size={22} />
          语音通话
        </button>
        <button type="button" className={css.row} onClick={() => close('video')}>
          <VideoIcon size={22} />
          视频通话
        </button>
        <button type="button" className={css.cancel} onClick={() => close()}>
          取消
        </button>
      </Sheet>
    ),
    { label: '音视频通话' },
  );
  if (!media) return;
  await call.startCall(peer, media === 'video');
  const { errorText } = call.state;
  if (errorText && isOpenerThere()) VemoToast.showSnackBar(errorText);
}

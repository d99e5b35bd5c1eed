import { failedUnasked } from '@/base';
import { CallLine, type ChatView, registerMessageKind } from '@/bubbles';
import { type ComposerStore, registerTools } from '@/composer';
import { nav } from '@/nav';
import { whenIdle } from '@/platform';
import { VemoToast } from '@/ui';
import { loadCalls } from './index';

registerMessageKind('call', {
  Bubble: CallLine,
  look: 'plain',
  open: ({ content }, chat) => startCall(chat, content.media === 'video'),
  without: ['reply'],
});
registerTools({
  voiceCall: (composer) => callFromPanel(composer, false),
  videoCall: (composer) => callFromPanel(composer, true),
});
// The call's page shows at the tap.
whenIdle(() => void loadCalls().catch(failedUnasked));

/** True when it rings on the other side. */
async function startCall(chat: ChatView, isVideo: boolean): Promise<boolean> {
  const { peerUid = 0, title, avatar = '' } = chat.target;
  const obstacle = chat.isSelfLike
    ? '不能给自己打电话'
    : chat.isGroup || peerUid <= 0
      ? '仅支持好友私聊通话'
      : '';
  if (obstacle) {
    VemoToast.show(obstacle);
    return false;
  }
  const isStillWanted = nav.watchTop();
  const { callController } = await loadCalls();
  if (!isStillWanted()) return false;
  await callController.startCall({ uid: peerUid, name: title, avatar }, isVideo);
  const { errorText, isCaller } = callController.state;
  if (errorText && chat.isOpen) VemoToast.showSnackBar(errorText);
  return !errorText && isCaller && callController.isLive;
}

async function callFromPanel(composer: ComposerStore, isVideo: boolean): Promise<void> {
  if (await startCall(composer.host, isVideo)) composer.closeSheet();
}

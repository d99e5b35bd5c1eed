import type { JsonMap } from '@/base';
import { type ChatView, registerMessageKind } from '@/bubbles';
import { type ComposerStore, registerTools } from '@/composer';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { friendList, outbox, sessionEpoch, sessionSlots } from '@/session';
import { VemoToast } from '@/ui';
import { RedPacket, Transfer } from './bubble/moneyMessages';
import { openRedPacket, openTransfer } from './openMoney';

registerMessageKind('red_packet', {
  Bubble: RedPacket,
  look: 'card',
  open: onceAtATime(openRedPacket),
  without: ['reply'],
});
registerMessageKind('transfer', {
  Bubble: Transfer,
  look: 'card',
  open: onceAtATime(openTransfer),
  without: ['reply'],
});
registerTools({ redPacket: sendRedPacket, transfer: sendTransfer });

async function sendRedPacket(composer: ComposerStore): Promise<void> {
  const { isGroup, isSelfLike, target } = composer.host;
  if (isSelfLike) return VemoToast.show('不能给自己发红包');
  await send(composer, () =>
    nav.open('send-red-packet', {
      peerUid: isGroup ? 0 : (target.peerUid ?? 0),
      groupId: isGroup ? (target.groupId ?? '') : '',
    }),
  );
}

async function sendTransfer(composer: ComposerStore): Promise<void> {
  const { isGroup, isSelfLike, target } = composer.host;
  const { peerUid, title, avatar = '' } = target;
  if (isSelfLike) return VemoToast.show('不能给自己转账');
  if (isGroup || !peerUid) return VemoToast.show('转账仅支持私聊');
  const accountId = friendList.state.friends.find(({ id }) => id === peerUid)?.username ?? '';
  await send(composer, () => nav.open('send-transfer', { peerUid, name: title, avatar, accountId }));
}

/** The service is asked before anything shows, and a second tap must not open a second one. */
function onceAtATime(open: (message: ChatMessage, chat: ChatView) => Promise<void>): typeof open {
  let isOpening = false;
  return async (message, chat) => {
    if (isOpening) return;
    isOpening = true;
    await open(message, chat).finally(() => {
      isOpening = false;
    });
  };
}

/** The service has made and stored the message by the time the page closes. */
async function send(composer: ComposerStore, openPage: () => Promise<JsonMap | undefined>): Promise<void> {
  if (!composer.mayPost()) return;
  const epoch = sessionEpoch();
  const { sheet } = composer.state;
  if (await sessionSlots.blockIfMinorMode((message) => VemoToast.show(message))) return;
  // A step back closes the tools first.
  if (!composer.host.isOpen || composer.state.sheet !== sheet) return;
  const message = (await openPage())?.message;
  if (epoch !== sessionEpoch() || typeof message !== 'object' || !message) return;
  outbox.receive(message as JsonMap);
  composer.closeSheet();
}

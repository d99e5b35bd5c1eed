/*
 * Boils a message down to the short words that stand for it, seen from one viewer. `wordsFor` asks
 * about the state first, then about the kinds that have a flag or data of their own, and last
 * about `msgType`; system messages and calls have helpers. Kinds not handled here go to a preview
 * registered at run time, and without one to the message's own text.
 */
import { intOf, lineOf, minutesAndSeconds, textOf, yuan } from '@/base';
import type { MessageFacts } from './MessageFacts';
import { UserCardMessage } from './UserCardMessage';

type Preview = (message: MessageFacts, viewerUid: number) => string;
/**
 * Registering a kind again replaces its preview. The kinds named in the switch never get this far.
 */
const others = new Map<string, Preview>();

/** Words a kind of message that isn't known here. Until its room is loaded, such a message shows its text. */
export function registerPreview(msgType: string, preview: Preview): void {
  others.set(msgType, preview);
}

/** What a message says to this viewer; 0 stands for no viewer. */
export function wordsFor(message: MessageFacts, viewerUid: number): string {
  const { content } = message;
  // Without the first check, a viewer of 0 would match an id of 0.
  const isViewer = (uid: number) => viewerUid > 0 && uid === viewerUid;

  // Has to come first, or a recalled message would still show its content.
  if (message.isRecalled) return '[已撤回]';
  if (message.isSystem) return systemPreview(message, isViewer);
  if (message.isChatHistory) return '[聊天记录]';
  if (message.isMomentShare) {
    // '\r\n' is tried before its halves, so it becomes one space and not two.
    const body = message.momentShareText.replace(/\r\n|\r|\n/g, ' ');
    return `[澜朵圈]${[message.momentShareNick, body].filter(Boolean).join(': ')}`;
  }
  if (message.isLocation) return `[位置]${message.locationName || message.locationAddress}`;
  // Asked before the switch because a card can also travel in a message of kind text.
  const card = message.userCardData;
  if (card) return `[名片]${UserCardMessage.previewName(card)}`;

  switch (message.msgType) {
    case 'image':
      return '[图片]';
    case 'voice':
      return '[语音]';
    case 'video':
      return '[视频]';
    case 'file':
      return `[文件]${message.fileName}`;
    case 'red_packet':
      if (['expired', 'refunded'].includes(message.moneyStatus)) return '[红包]已过期';
      if (message.moneyStatus === 'claimed')
        return isViewer(message.fromUid) ? '[红包]已被领完' : '[红包]已领完';
      return `[红包]${lineOf(content.greeting)}`;
    case 'transfer':
      if (message.moneyStatus === 'received')
        return isViewer(message.fromUid) ? '[转账]已被接收' : '[转账]已收款';
      if (['refunded', 'expired'].includes(message.moneyStatus)) return '[转账]已退还';
      return `[转账]${yuan(message.moneyFen)}`;
    case 'call':
      return callPreview(message, viewerUid);
    default:
      // Only null or undefined falls through to the text; a preview that gives '' is kept.
      return others.get(message.msgType)?.(message, viewerUid) ?? message.text;
  }
}

function systemPreview(message: MessageFacts, isViewer: (uid: number) => boolean): string {
  const { content } = message;
  // Anything but true, a missing field included, reads as switched off.
  const switched = content.enabled === true ? '已开启' : '已关闭';
  switch (message.systemEvent) {
    case 'red_packet_claimed': {
      const claimer = intOf(content.claimer_uid);
      const owner = intOf(content.owner_uid);
      // The claimer is checked before the owner, since one viewer can be both.
      if (isViewer(claimer)) return claimer === owner ? '[红包]你领取了自己的红包' : '[红包]你领取了红包';
      return isViewer(owner) ? '[红包]有人领取了你的红包' : '[红包]已领取';
    }
    case 'transfer_received':
      if (isViewer(intOf(content.to_uid))) return '[转账]你已收款';
      return isViewer(intOf(content.from_uid)) ? '[转账]对方已收款' : '[转账]已收款';
    case 'group_member_join':
      return '[系统]加入了群聊';
    case 'group_screenshot':
    case 'private_screenshot':
      return `${lineOf(content.name).trim() || '有人'}在聊天中截屏了`;
    case 'manage_mute_all':
      return `全体禁言${switched}`;
    case 'manage_forbid_add':
      return `禁止互加${switched}`;
    case 'manage_screenshot_tip':
      return `截屏提醒${switched}`;
    case 'member_mute_tip':
      return content.enabled === true ? '成员已被禁言' : '成员已解除禁言';
    default:
      return message.text.trim() || '[系统]';
  }
}

/**
 * A status missing here is shown as it came; 'completed' is dealt with in `callPreview`.
 */
const callEndings = new Map([
  ['cancelled', '已取消'],
  ['rejected', '已拒绝'],
  ['busy', '忙线未接听'],
  ['missed', '对方无应答'],
  ['failed', '未接通'],
]);

function callPreview({ content, durationSec, fromUid }: MessageFacts, viewerUid: number): string {
  const label = textOf(content.media, 'voice') === 'video' ? '[视频通话]' : '[语音通话]';
  // A call without a status counts as completed, and one without a medium as a voice call.
  const status = textOf(content.status, 'completed');
  // Whoever was called has missed it.
  if (status === 'missed' && viewerUid > 0 && viewerUid !== fromUid) return `${label} 未接听`;
  if (status !== 'completed') return `${label} ${callEndings.get(status) ?? status}`;
  // A completed call under one second gets no duration.
  if (durationSec < 1) return label;
  return `${label} 通话时长 ${minutesAndSeconds(durationSec)}`;
}

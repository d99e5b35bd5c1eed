/*
 * Turns a stored message into one line of plain text, worded for the person who reads it.
 * `previewFor` settles recalled messages first, then goes by kind, and hands system tips and calls
 * to helpers of their own. Nothing is stored or looked up: the line depends on the message and the
 * viewer's uid alone.
 */
import { isMap } from '../door';
import { intIn, wordsOf } from '../input';
import type { JsonMap } from '../Service';

interface Previewed {
  from_uid: number;
  msg_type: string;
  status: string;
  content: JsonMap;
}

/** The line that stands for a message in the conversation list, as the viewer is to read it. */
export function previewFor(message: Previewed, viewer: number): string {
  const { content, msg_type: kind } = message;
  // Takes the first key whose value isn't null or undefined. An empty string ends the search too:
  // with a name of '' the title isn't tried.
  const text = (...keys: string[]) => wordsOf(keys.map((key) => content[key]).find((value) => value != null));
  // A viewer of 0 is nobody in particular and never counts as the sender.
  const isMine = viewer > 0 && viewer === message.from_uid;
  const status = text('status') || 'pending';

  // Has to come before the kinds, since a recalled picture keeps its `msg_type` and would
  // otherwise still read as a picture.
  if (message.status === 'recalled') return '[已撤回]';
  if (kind === 'system') return systemPreview(content, viewer);
  if (kind === 'chat_history') return '[聊天记录]';
  if (kind === 'moment_share') {
    const body = text('content')
      .trim()
      .replace(/\r\n|\r|\n/g, ' ');
    return `[澜朵圈]${[text('nickname').trim(), body].filter(Boolean).join(': ')}`;
  }
  if (kind === 'location') return `[位置]${text('name', 'title').trim() || text('address').trim()}`;

  // A text message can carry a card under `user_card`; it then reads as the card and not as its
  // text.
  const card = kind === 'user_card' ? content : content.user_card;
  if (isMap(card)) {
    return `[名片]${wordsOf(card.nickname).trim() || wordsOf(card.username).trim()}`;
  }
  if (kind === 'image') return '[图片]';
  if (kind === 'voice') return '[语音]';
  if (kind === 'video') return '[视频]';
  if (kind === 'file') return `[文件]${text('name') || '文件'}`;
  if (kind === 'red_packet') {
    if (status === 'expired' || status === 'refunded') return '[红包]已过期';
    if (status === 'claimed') return isMine ? '[红包]已被领完' : '[红包]已领完';
    return `[红包]${text('greeting')}`;
  }
  if (kind === 'transfer') {
    if (status === 'received') return isMine ? '[转账]已被接收' : '[转账]已收款';
    if (status === 'refunded' || status === 'expired') return '[转账]已退还';
    // The amount is in hundredths: 5 gives ¥0.05.
    return `[转账]¥${(intIn(content, 'amount') / 100).toFixed(2)}`;
  }
  if (kind === 'call') return callPreview(content, viewer > 0 && !isMine);
  return text('text');
}

const callOutcomes: Record<string, string> = {
  cancelled: '已取消',
  rejected: '已拒绝',
  busy: '忙线未接听',
  missed: '对方无应答',
  failed: '未接通',
};

/**
 * The caller and a viewer of 0 both come with `isCallee` false. A call without a status counts as
 * completed, and a status that `callOutcomes` doesn't list is shown as it is.
 */
function callPreview(content: JsonMap, isCallee: boolean): string {
  const label = content.media === 'video' ? '[视频通话]' : '[语音通话]';
  const status = wordsOf(content.status) || 'completed';
  if (status === 'missed' && isCallee) return `${label} 未接听`;
  if (status !== 'completed') return `${label} ${callOutcomes[status] ?? status}`;
  const seconds = intIn(content, 'duration');
  if (seconds < 1) return label;
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  // Minutes aren't carried over into hours: 605 seconds give 10:05, and 3661 give 61:01.
  return `${label} 通话时长 ${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`;
}

function systemPreview(content: JsonMap, viewer: number): string {
  const isViewer = (key: string) => viewer > 0 && intIn(content, key) === viewer;
  // Nothing but a real `true` is on; a stored 1 reads as off.
  const isOn = content.enabled === true;
  switch (content.event) {
    case 'red_packet_claimed':
      if (isViewer('claimer_uid'))
        return isViewer('owner_uid') ? '[红包]你领取了自己的红包' : '[红包]你领取了红包';
      return isViewer('owner_uid') ? '[红包]有人领取了你的红包' : '[红包]已领取';
    case 'transfer_received':
      if (isViewer('to_uid')) return '[转账]你已收款';
      return isViewer('from_uid') ? '[转账]对方已收款' : '[转账]已收款';
    case 'group_member_join':
      return '[系统]加入了群聊';
    case 'group_screenshot':
    case 'private_screenshot':
      return `${wordsOf(content.name).trim() || '有人'}在聊天中截屏了`;
    case 'manage_mute_all':
      return isOn ? '全体禁言已开启' : '全体禁言已关闭';
    case 'manage_forbid_add':
      return isOn ? '禁止互加已开启' : '禁止互加已关闭';
    case 'manage_screenshot_tip':
      return isOn ? '截屏提醒已开启' : '截屏提醒已关闭';
    case 'member_mute_tip':
      return isOn ? '成员已被禁言' : '成员已解除禁言';
    default:
      return wordsOf(content.text).trim() || '[系统]';
  }
}

/*
 * Turns the content of system messages and recalls into the Chinese line that a given viewer
 * reads. systemTipOf picks the wording by event: money, greeting and mute events have branches of
 * their own, the remaining known ones come from the managedTips table, and an unknown event shows
 * its own text. Tips are built as parts so that names can be drawn apart from the sentence, while
 * recallTipOf returns a plain string. Both compare the uids in the content with the viewer's, so
 * the same message reads differently for each side.
 */
import { cutText, intOf, type JsonMap, textOf, yuan } from '@/base';
import type { ChatMessage } from '@/service';

/** A piece of a tip; names stand out. */
interface TipPart {
  text: string;
  isName?: boolean;
}

export interface SystemTip {
  /** `pill` for what managers and screenshots do, `card` and `box` for the greetings of a new group. */
  look: 'chip' | 'pill' | 'divider' | 'card' | 'box';
  parts: readonly TipPart[];
  icon?: 'redPacket' | 'transfer';
  /** What a tap opens. */
  opens?: 'money' | 'tutorial';
}

interface TipViewer {
  readonly myUid: number;
  readonly isGroup: boolean;
  /**
   * An empty string or '对方' counts as an unknown name in recallTipOf.
   */
  displayNameFor(uid: number): string;
}

type Part = string | TipPart;

const name = (text: string): TipPart => ({ text, isName: true });
/**
 * Trims before cutting, so text of nothing but spaces comes out empty and the `||` fallbacks of
 * the callers step in.
 */
const textIn = (content: JsonMap, key: string) => cutText(textOf(content[key]).trim(), 500);

/** What a message of the system says to this viewer. */
export function systemTipOf({ content, systemEvent }: ChatMessage, viewer: TipViewer): SystemTip {
  const text = textIn(content, 'text');
  // The check above 0 keeps a uid that reads as 0 from matching a viewer whose own uid is 0.
  const isMe = (key: string) => intOf(content[key]) > 0 && intOf(content[key]) === viewer.myUid;
  const uidName = (key: string) => name(viewer.displayNameFor(intOf(content[key])));
  const isMoneyKnown = (key: string) => textOf(content[key]) !== '' || textOf(content.ref_msg_id) !== '';

  switch (systemEvent) {
    case 'red_packet_claimed':
      return {
        ...tip('chip', ...claimParts(isMe, uidName)),
        icon: 'redPacket',
        opens: isMoneyKnown('packet_id') ? 'money' : undefined,
      };
    case 'transfer_received': {
      // Below 1 fen the sentence goes without an amount; 1234 fen gives '你已收款 ¥12.34'.
      const fen = intOf(content.amount_fen);
      const amount = fen < 1 ? '' : ` ${yuan(fen)}`;
      // The receiver is checked before the sender, and a third person gets a line without names or
      // amount.
      const line = isMe('to_uid')
        ? `你已收款${amount}`
        : isMe('from_uid')
          ? `对方已收款${amount}`
          : '转账已收款';
      return {
        ...tip('chip', line),
        icon: 'transfer',
        opens: isMoneyKnown('transfer_id') ? 'money' : undefined,
      };
    }
    case 'friend_greet_divider':
      return tip('divider', text || '以上是打招呼的消息');
    case 'group_created':
    case 'group_created_notice':
    case 'group_created_tutorial': {
      // The notice is a card whatever its style; the other two events become one just when the
      // content's style says 'card'.
      const isCard = systemEvent === 'group_created_notice' || content.style === 'card';
      const isTutorial = systemEvent === 'group_created_tutorial';
      return {
        ...tip(isCard ? 'card' : 'box', isTutorial ? name(text || '系统消息') : text || '系统消息'),
        opens: isTutorial ? 'tutorial' : undefined,
      };
    }
    case 'member_mute_tip':
      return tip('pill', ...muteParts(content, isMe));
  }
  const managed = managedTips[systemEvent];
  // An event without an entry still says something: its own text, or '系统消息' when that is blank.
  if (!managed) return tip('chip', text || '系统消息');
  // An entry without `off` reads the same either way, so the screenshot events need no `enabled`
  // in their content.
  const { on, off = on, who } = managed;
  // Nothing but the boolean true counts as on; 1 or 'true' gives the `off` wording.
  return tip('pill', ...(who?.(content, isMe) ?? []), content.enabled === true ? on : off);
}

function tip(look: SystemTip['look'], ...parts: Part[]): SystemTip {
  return { look, parts: parts.map((part) => (typeof part === 'string' ? { text: part } : part)) };
}

type IsMe = (key: string) => boolean;
type Who = (content: JsonMap, isMe: IsMe) => Part[];

/**
 * The viewer comes first as '你', then the name in the content, then the fallback for the role.
 */
const operatorOr =
  (fallback: string): Who =>
  (content, isMe) => [name(isMe('operator_uid') ? '你' : textIn(content, 'operator_name') || fallback)];

/**
 * The quotation marks are parts of their own, so they aren't drawn as a piece of the name.
 */
const quoted =
  (who: Who): Who =>
  (content, isMe) => ['“', ...who(content, isMe), '”'];

const watcher: Who = (content, isMe) => [name(isMe('user_id') ? '你' : textIn(content, 'name') || '对方')];

const managedTips: Partial<Record<string, { on: string; off?: string; who?: Who }>> = {
  manage_mute_all: { on: '全体禁言已开启', off: '全体禁言已关闭' },
  manage_forbid_add: { on: '开启群成员禁止互加', off: '关闭群成员禁止互加', who: operatorOr('管理员') },
  manage_owner_except: { on: '开启群主例外', off: '关闭群主例外', who: operatorOr('管理员') },
  manage_admin_except: { on: '开启管理员例外', off: '关闭管理员例外', who: operatorOr('管理员') },
  manage_screenshot_tip: { on: '开启了截屏提醒', off: '关闭了截屏提醒', who: quoted(operatorOr('群主')) },
  group_screenshot: { on: '在聊天中截屏了', who: quoted(watcher) },
  private_screenshot: { on: '在聊天中截屏了', who: quoted(watcher) },
};

/**
 * The claimer is checked first, so someone who opens their own packet reads '你领取了', followed by
 * their display name as the owner.
 */
function claimParts(isMe: IsMe, uidName: (key: string) => TipPart): Part[] {
  if (isMe('claimer_uid')) return ['你领取了', uidName('owner_uid'), '的红包'];
  if (isMe('owner_uid')) return [uidName('claimer_uid'), '领取了你的红包'];
  return [uidName('claimer_uid'), '领取了', uidName('owner_uid'), '的红包'];
}

/**
 * Being the target goes before being the operator: a viewer who is both reads '你已被禁言'.
 */
function muteParts(content: JsonMap, isMe: IsMe): Part[] {
  const isMuted = content.enabled === true;
  const target = name(textIn(content, 'target_name') || '成员');
  if (isMe('target_uid')) return [name('你'), isMuted ? '已被禁言' : '已解除禁言'];
  if (isMe('operator_uid')) return ['你', isMuted ? '禁言了' : '解除禁言了', target];
  return [target, isMuted ? '已被禁言' : '已解除禁言'];
}

/** What stands in the place of a recalled message. */
export function recallTipOf({ content, fromUid }: ChatMessage, viewer: TipViewer): string {
  const isByManager = content.owner_recall === 1 || textOf(content.owner_recall) === 'true';
  // A missing, zero or negative `recall_by` means that the sender recalled the message.
  const recaller = Math.max(0, intOf(content.recall_by)) || fromUid;
  const isMine = fromUid === viewer.myUid;
  // '成员' is added when a manager takes back someone else's message, not their own.
  if (recaller === viewer.myUid) return `你撤回了一条${isByManager && !isMine ? '成员' : ''}消息`;
  // In a private chat whoever isn't the viewer is the peer, so no name is looked up.
  if (!viewer.isGroup) return '对方撤回了一条消息';
  // The name carried by the message wins over the one the viewer would see now.
  const known = textIn(content, 'recall_by_name') || viewer.displayNameFor(recaller);
  const isKnown = known !== '' && known !== '对方';
  // The author learns that a manager did it, even when the name is unknown. Others get the plain
  // line below.
  if (isByManager && isMine) return `${isKnown ? known : '管理员'}撤回了一条成员消息`;
  return `${isKnown ? known : '有人'}撤回了一条消息`;
}

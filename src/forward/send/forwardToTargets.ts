import { type JsonMap, systemClock, withTimeLimit } from '@/base';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { conversationList, outbox, sessionEpoch } from '@/session';
import { VemoToast } from '@/ui';
import { filterForwardable } from '../content/FavoriteForward';
import { buildMergeContent, sortChronological } from '../record/buildMergeContent';
import { ChatHistoryUtil, type NamesByUid } from '../record/ChatHistoryUtil';
import { forwardRecentStore } from '../targets/ForwardRecentStore';
import type { ForwardTarget } from '../targets/ForwardTarget';

export type ForwardMode = 'oneByOne' | 'merged';

export interface ForwardOptions {
  /** One by one unless told otherwise. The rest matters to merged messages only. */
  mode?: ForwardMode;
  /** Made of the senders' names when it isn't given. */
  mergeTitle?: string;
  memberNames?: NamesByUid;
  memberAvatars?: NamesByUid;
  /** The messages come from a group. */
  isGroup?: boolean;
  /** Told when everything has arrived, in place of the usual words. */
  doneText?: string;
}

interface Tally {
  sent: number;
  failed: number;
  /** On the device, until the network is back. */
  waiting: number;
}

interface Payload {
  msgType: string;
  content: JsonMap;
}

/** After so long without an answer, the user is told that the rest follows later. */
const patienceMs = 8000;

/**
 * Sends messages to chats, and tells on the page from which it was called what became of them. True when any went
 * out. They are the outbox's from the start, so nothing of them depends on that page.
 */
export async function forwardToTargets(
  messages: readonly ChatMessage[],
  targets: readonly ForwardTarget[],
  options: ForwardOptions = {},
): Promise<boolean> {
  const forwardable = filterForwardable(messages);
  if (forwardable.length === 0 || targets.length === 0) return false;
  if (options.mode !== 'merged') {
    const { length } = forwardable;
    const usual = length === 1 ? '已转发给好友' : `已逐条转发 ${length} 条消息到 ${targets.length} 个聊天`;
    return sendAndTell(sortChronological(forwardable), targets, options.doneText ?? usual);
  }
  const content = recordOf(forwardable, options);
  return sendAndTell(
    [{ msgType: 'chat_history', content }],
    targets,
    `已合并转发到 ${targets.length} 个聊天`,
    () => '已合并转发（部分失败）',
  );
}

/** As `forwardToTargets`, for pictures that belong to no message. */
export function forwardImageUrlsToTargets(
  urls: readonly string[],
  targets: readonly ForwardTarget[],
): Promise<boolean> {
  const pictures = urls.map((url) => ({ msgType: 'image', content: { url } }));
  const done =
    urls.length > 1
      ? `已转发 ${urls.length} 张图片到 ${targets.length} 个聊天`
      : targets.length > 1
        ? `已转发给 ${targets.length} 个聊天`
        : '已转发给好友';
  return sendAndTell(pictures, targets, done);
}

function recordOf(
  messages: readonly ChatMessage[],
  { mergeTitle, memberNames, memberAvatars, isGroup = false }: ForwardOptions,
): JsonMap {
  const title =
    mergeTitle ??
    ChatHistoryUtil.buildMergeTitle({
      chatName: '聊天',
      isGroup,
      messages,
      memberNames,
    });
  return buildMergeContent({ isGroup, messages, title, memberNames, memberAvatars });
}

/** Every payload to every target. What becomes of them is told as by `forwardToTargets`. */
export async function sendAndTell(
  payloads: readonly Payload[],
  targets: readonly ForwardTarget[],
  done: string,
  inPart = ({ sent, failed }: Tally) => `已转发 ${sent} 条，失败 ${failed} 条`,
  allFailed = '转发失败，请检查网络后重试',
): Promise<boolean> {
  const isCallerShown = nav.watchTopPage();
  const epoch = sessionEpoch();
  const posted = targets.flatMap((target) =>
    payloads.map(({ msgType, content }) =>
      outbox.post(target, msgType, { ...content }, {}, { isRequest: true }),
    ),
  );
  void forwardRecentStore.addKeys(targets.map(({ key }) => key));

  const tally: Tally = { sent: 0, failed: 0, waiting: 0 };
  for (const { outcome } of posted) {
    // They go out one after another, so behind one that waits all do.
    const settled = withTimeLimit(systemClock, tally.waiting ? 0 : patienceMs, outcome, undefined);
    const result = await settled;
    if (epoch !== sessionEpoch()) return false;
    tally[result ? (result.message ? 'sent' : 'failed') : 'waiting']++;
  }
  conversationList.refreshSoon();
  const hasAllFailed = tally.failed === posted.length;
  if (isCallerShown()) {
    const text = hasAllFailed
      ? allFailed
      : tally.failed > 0
        ? inPart(tally)
        : tally.waiting > 0
          ? '网络不佳，连接后将自动发送'
          : done;
    VemoToast.showSnackBar(text);
  }
  return !hasAllFailed;
}

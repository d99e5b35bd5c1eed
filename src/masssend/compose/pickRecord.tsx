import { useState } from 'react';
import { publicNameOf } from '@/around';
import { type JsonMap, parseServiceTime, systemClock, withTimeLimit } from '@/base';
import {
  buildMergeContent,
  ChatHistoryUtil,
  type ForwardTarget,
  filterForwardable,
  recentChats,
  TargetAvatar,
} from '@/forward';
import { nav, usePage } from '@/nav';
import { type ChatMessage, imApi } from '@/service';
import {
  chatHiddenStore,
  chatMemberCache,
  chatMessageCache,
  conversationList,
  groupConversationId,
  mergeServerPage,
  privateConversationId,
  sessionController,
  sessionEpoch,
  sortAt,
} from '@/session';
import { BusyVeil, ChatsIcon, Page, VemoCellGroup, VemoEmpty } from '@/ui';
import css from './pickRecord.module.css';

/** How many of the newest messages are offered. */
const offered = 100;
/** After so long the device's own messages have to do. */
const patienceMs = 4000;

interface Chat {
  target: ForwardTarget;
  messages: readonly ChatMessage[];
}

/** Lets the user choose messages of a chat, and makes a chat-history record of them. */
export async function pickRecord(): Promise<JsonMap | undefined> {
  const epoch = sessionEpoch();
  const chat = await nav.show<Chat>('page', () => <ChatPickPage />);
  if (!chat) return undefined;
  const { target, messages } = chat;
  const { title, avatar, isGroup } = target;
  const ids = await nav.open('message-picker', { messages, peerName: title, peerAvatar: avatar });
  if (!ids || epoch !== sessionEpoch()) return undefined;
  return recordOf(
    messages.filter(({ msgId }) => ids.includes(msgId)),
    { title: publicNameOf(target), isGroup, conversationId: idOf(target) },
  );
}

function recordOf(
  messages: readonly ChatMessage[],
  { title, isGroup, conversationId }: { title: string; isGroup: boolean; conversationId: string },
): JsonMap {
  const faces = [...chatMemberCache.loadSync(conversationId)];
  const memberNames = new Map(faces.map(([uid, { name }]) => [uid, name]));
  const memberAvatars = new Map(faces.map(([uid, { avatar }]) => [uid, avatar]));
  return buildMergeContent({
    isGroup,
    messages,
    title: ChatHistoryUtil.buildMergeTitle({
      chatName: title,
      isGroup,
      messages,
      memberNames,
    }),
    memberNames,
    memberAvatars,
  });
}

function ChatPickPage() {
  const page = usePage<Chat>();
  const [chats] = useState(() => recentChats());
  const [isBusy, setBusy] = useState(false);
  const choose = async (target: ForwardTarget) => {
    setBusy(true);
    page.close({ target, messages: await messagesOf(target) });
  };
  return (
    <Page title="选择聊天">
      {chats.length === 0 && <VemoEmpty icon={ChatsIcon} title="暂无聊天" />}
      <VemoCellGroup margin="0">
        {chats.map((target) => (
          <button key={target.key} type="button" className={css.chat} onClick={() => void choose(target)}>
            <TargetAvatar target={target} size={40} />
            <span>{target.title}</span>
          </button>
        ))}
      </VemoCellGroup>
      {isBusy && <BusyVeil />}
    </Page>
  );
}

function idOf({ conversationId, groupId = '', peerUid = 0 }: ForwardTarget): string {
  return (
    conversationId || groupConversationId(groupId) || privateConversationId(sessionController.myUid, peerUid)
  );
}

/** The newest ones that can go on to others, the oldest of them first. */
async function messagesOf(target: ForwardTarget): Promise<ChatMessage[]> {
  const id = idOf(target);
  const { conversationId, groupId, peerUid } = target;
  const of = conversationId ? { conversationId } : { groupId, peerUid };
  const epoch = sessionEpoch();
  const asked = imApi.messageHistory(offered, of).catch((): ChatMessage[] => []);
  const [local, hidden, fetched] = await Promise.all([
    chatMessageCache.load(id),
    chatHiddenStore.load(id),
    withTimeLimit(systemClock, patienceMs, asked, []),
    chatMemberCache.ensureDiskLoaded(id),
  ]);
  if (epoch !== sessionEpoch()) return [];
  void chatMessageCache.upsert(id, fetched);
  const { myUid } = sessionController;
  const row = conversationList.state.conversations.find((one) => one.conversationId === id);
  const clearedAtMs = parseServiceTime(row?.clearedAt ?? '') ?? 0;
  const shown = mergeServerPage(local, fetched).filter(
    (message) => message.isVisibleTo(myUid) && !hidden.has(message.msgId) && sortAt(message) > clearedAtMs,
  );
  return filterForwardable(shown).slice(-offered);
}

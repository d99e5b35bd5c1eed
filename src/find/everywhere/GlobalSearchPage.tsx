/*
 * Shows one search field over three lists of results and turns a tap on a row into an opened chat.
 * Typing changes only the local text; submitting hands it to the GlobalSearch store, whose loading
 * flag and findings decide what the body shows. The rows read ids and names out of loosely typed
 * maps and prefer what the friend list knows to what the search returned. Message rows also pass
 * on the id of their message, for the chat to open at it.
 */
import { type ReactNode, useState } from 'react';
import { intOf, type JsonMap, lineOf, textOf, usePageState, useStore } from '@/base';
import { usePage } from '@/nav';
import { SectionLabel } from '@/peopleList';
import { imApi, MediaUrl } from '@/service';
import { chatOpen, friendList, sessionController } from '@/session';
import {
  EmptyNote,
  EntryRow,
  FileTransferAvatar,
  GroupAvatar,
  LoadState,
  Page,
  SearchBar,
  TimeFmt,
  VemoAvatar,
  VemoToast,
} from '@/ui';
import { MarkedText } from '../MarkedText';
import { chatOf, friendName, type MessageChat } from './findings';
import { type Findings, GlobalSearch } from './GlobalSearch';
import css from './GlobalSearchPage.module.css';

/** Finds friends, groups and messages. */
export default function GlobalSearchPage() {
  const page = usePage();
  const finder = usePageState(
    () => new GlobalSearch(imApi, (message, durationMs) => VemoToast.show(message, durationMs)),
  );
  const { loading, findings } = useStore(finder, (state) => state);
  const [text, setText] = useState('');
  // The promise can be dropped, because the store catches a failed request itself and reports it
  // by toast.
  const search = () => void finder.search(text);
  /** An emptied field keeps what was found; other words have found nothing yet. */
  const isOfText = !text.trim() || findings?.keyword === text.trim();
  // An emptied or blank field calls stop(), so an answer still on its way is dropped. Other edits
  // cancel nothing: a search for "ab" goes on while the field already says "abc", and its findings
  // stay hidden until the field says "ab" again.
  const change = (value: string) => {
    setText(value);
    if (!value.trim()) finder.stop();
  };
  return (
    <Page
      header={
        <SearchBar
          hint="搜索好友 / 群聊 / 聊天记录"
          value={text}
          onChange={change}
          onSubmit={search}
          isBusy={loading}
          onBack={page.back}
        />
      }
    >
      {loading ? <LoadState /> : findings && isOfText && <Found {...findings} />}
    </Page>
  );
}

/**
 * One note stands in for three empty lists; when only some are empty, Section leaves those out.
 * The keyword goes to the message rows alone, which mark it in their previews.
 */
function Found({ friends, groups, messages, keyword }: Findings) {
  if (friends.length + groups.length + messages.length === 0) return <EmptyNote>无结果</EmptyNote>;
  return (
    <>
      <Section
        title="好友"
        rows={friends}
        render={(friend) => <FriendRow key={textOf(friend.id)} friend={friend} />}
      />
      <Section
        title="群聊"
        rows={groups}
        render={(group) => <GroupRow key={textOf(group.group_id)} group={group} />}
      />
      <Section
        title="聊天记录"
        rows={messages}
        render={(message) => <MessageRow key={textOf(message.msg_id)} message={message} keyword={keyword} />}
      />
    </>
  );
}

interface SectionProps {
  title: string;
  rows: readonly JsonMap[];
  /**
   * Has to put a key on the row itself, because Section maps the rows with it directly.
   */
  render: (row: JsonMap) => ReactNode;
}

function Section({ title, rows, render }: SectionProps) {
  // Without this an empty list would leave its heading behind.
  if (rows.length === 0) return null;
  return (
    <section aria-label={title}>
      <SectionLabel text={title} />
      <ul>{rows.map(render)}</ul>
    </section>
  );
}

/** A friend may get another name in the chat that a result leads to. */
const useFriend = (uid: number) => useStore(friendList, () => friendList.findFriend(uid));

function FriendRow({ friend }: { friend: JsonMap }) {
  const id = intOf(friend.id);
  const known = useFriend(id);
  // An empty displayName falls back to the name that was found. The avatar below uses ?? instead,
  // so a known friend with an empty avatar keeps it empty and doesn't get the one from the search.
  const name = known?.displayName || friendName(friend);
  const avatar = MediaUrl.resolve(known?.avatar ?? textOf(friend.avatar));
  return (
    <EntryRow
      avatar={<VemoAvatar name={name} avatar={avatar} size={40} />}
      title={name}
      detail={`ID: ${textOf(friend.id)}`}
      onTap={() => void chatOpen.openPrivate(id, name, avatar)}
    />
  );
}

function GroupRow({ group }: { group: JsonMap }) {
  const name = lineOf(group.name, '群聊');
  const groupAvatar = textOf(group.avatar);
  return (
    <EntryRow
      avatar={<GroupAvatar name={name} avatar={groupAvatar} size={40} />}
      title={name}
      detail={`${textOf(group.member_count, '0')}人`}
      onTap={() => void chatOpen.openGroup(textOf(group.group_id), name, { groupAvatar })}
    />
  );
}

function MessageRow({ message, keyword }: { message: JsonMap; keyword: string }) {
  const found = chatOf(message, sessionController.myUid);
  // A hook has to run on every render, so chats that aren't private ask for uid 0. No private chat
  // has that uid, since chatOf calls a chat private only above 0.
  const known = useFriend(found.kind === 'private' ? found.peerUid : 0);
  // The replaced name serves the avatar, the detail line and the tap alike, so the chat opens
  // under the name that the row showed.
  const chat = { ...found, name: known?.displayName || found.name };
  const time = TimeFmt.full(textOf(message.created_at));
  return (
    <EntryRow
      avatar={<ChatAvatar {...chat} />}
      title={<MarkedText text={textOf(message.preview)} keyword={keyword} emojiSize={18} />}
      longText="both"
      detail={
        <>
          <span className={css.chat}>{chat.name}</span>
          {time && (
            <time className={css.time}>
              <i> · </i>
              {time}
            </time>
          )}
        </>
      }
      onTap={() => void openAt(chat, textOf(message.msg_id).trim())}
    />
  );
}

/**
 * A chat of kind 'unknown' looks like a private one here, though a tap on it opens nothing.
 */
function ChatAvatar({ kind, name, avatar }: MessageChat) {
  if (kind === 'file-helper') return <FileTransferAvatar size={40} />;
  if (kind === 'group') return <GroupAvatar name={name} avatar={avatar} size={40} />;
  return <VemoAvatar name={name} avatar={avatar} size={40} />;
}

/**
 * At most one branch runs, as kind doesn't change between the checks. An 'unknown' chat matches
 * none, so the tap has no effect. The message id is an empty string when the result came without
 * one.
 */
async function openAt(
  { kind, name, avatar, groupId, peerUid }: MessageChat,
  locateMsgId: string,
): Promise<void> {
  if (kind === 'file-helper') await chatOpen.openFileHelper(locateMsgId);
  if (kind === 'group') await chatOpen.openGroup(groupId, name, { groupAvatar: avatar, locateMsgId });
  if (kind === 'private') await chatOpen.openPrivate(peerUid, name, avatar, locateMsgId);
}

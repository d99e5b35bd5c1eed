import { useLayoutEffect, useRef, useState } from 'react';
import { parseTime, twoDigits } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import type { ChatMessage } from '@/service';
import { sessionController } from '@/session';
import { AppBarButton, dayText, Page, Tick, VemoAvatar } from '@/ui';
import css from './ComplaintChatPickPage.module.css';
import { MessageBody } from './MessageBody';
import { mayBePicked } from './mayBePicked';

/** Lets the user tick messages; see the route. */
export default function ComplaintChatPickPage(params: ParamsOf<'message-picker'>) {
  const { messages, chosenIds = [], peerName, peerAvatar } = params;
  const page = usePage<string[]>();
  const [offered] = useState(() => messages.filter(mayBePicked));
  const [chosen, setChosen] = useState<readonly string[]>(() =>
    chosenIds.filter((id) => offered.some(({ msgId }) => msgId === id)),
  );
  // The latest is what people complain about.
  const body = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const last = body.current?.lastElementChild;
    last?.scrollIntoView();
    // Rows near the screen get their height only now.
    const frame = requestAnimationFrame(() => void last?.scrollIntoView());
    return () => cancelAnimationFrame(frame);
  }, []);
  const toggle = (id: string) =>
    setChosen((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]));
  const { id: myUid = 0, nickname = '', username = '', avatar = '' } = sessionController.state.session ?? {};

  return (
    <Page
      title={chosen.length === 0 ? '选择聊天记录' : `已选 ${chosen.length} 条`}
      leading={<AppBarButton onClick={() => page.close()}>取消</AppBarButton>}
      actions={
        <AppBarButton
          className={css.finish}
          disabled={chosen.length === 0}
          onClick={() => page.close([...chosen])}
        >
          确定({chosen.length})
        </AppBarButton>
      }
      background="var(--vemo-chat-note-bg)"
      bodyRef={body}
    >
      {offered.length === 0 && <p className={css.none}>暂无可选聊天记录</p>}
      {offered.map((message) => {
        const isOwn = message.fromUid === myUid;
        return (
          <Row
            key={message.msgId}
            message={message}
            isOwn={isOwn}
            isChosen={chosen.includes(message.msgId)}
            name={isOwn ? nickname.trim() || username || '我' : peerName || '对方'}
            avatar={isOwn ? avatar : peerAvatar}
            onTap={() => toggle(message.msgId)}
          />
        );
      })}
    </Page>
  );
}

interface RowProps {
  message: ChatMessage;
  isOwn: boolean;
  isChosen: boolean;
  name: string;
  avatar: string;
  onTap: () => void;
}

function Row({ message, isOwn, isChosen, name, avatar, onTap }: RowProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      className={css.row}
      data-own={isOwn || undefined}
      onClick={onTap}
    >
      <span className={css.tick}>
        <Tick isOn={isChosen} />
      </span>
      <VemoAvatar name={name} avatar={avatar} size={40} />
      <span className={css.message}>
        <span className={message.isImage ? css.picture : css.bubble}>
          <MessageBody message={message} />
        </span>
        <time>{timeLabel(message.createdAt)}</time>
      </span>
    </button>
  );
}

/** As in "2026-05-06 20:05". */
function timeLabel(text: string): string {
  const ms = parseTime(text);
  if (ms === undefined) return text.replaceAll('T', ' ').replaceAll('Z', '');
  const time = new Date(ms);
  return `${dayText(time)} ${[time.getHours(), time.getMinutes()].map(twoDigits).join(':')}`;
}

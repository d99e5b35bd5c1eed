import { memo, type SyntheticEvent } from 'react';
import { textOf, useStore } from '@/base';
import { kindOf, MessageBubble } from '@/bubbles';
import type { ChatMessage } from '@/service';
import { outbox } from '@/session';
import { LiveTime, ProgressRing, TimeFmt, useLongPress, VemoAvatar, WarningIcon } from '@/ui';
import css from './MessageRow.module.css';
import type { RowActions } from './rowActions';
import { rowKey } from './rowKey';
import type { ChatSelection } from './selection/ChatSelection';
import { SelectionMark } from './selection/SelectionMark';

export interface Sender {
  /** May be empty for a member that isn't known. */
  readonly name: string;
  readonly avatar: string;
  readonly role: string;
}

interface MessageRowProps {
  message: ChatMessage;
  /** When the message before it was written. */
  previousAt: string | undefined;
  sender: Sender;
  /** Whose letter stands in for the sender's picture. */
  pictureName: string;
  viewerUid: number;
  isGroup: boolean;
  /** Under a message of the user's own. */
  status: string;
  actions: RowActions;
}

/** A message with its sender, its time and what became of it. */
export const MessageRow = memo(function MessageRow(props: MessageRowProps) {
  const { message, sender, isGroup, viewerUid, status, actions } = props;
  const { fromUid, msgId } = message;
  const isMine = fromUid === viewerUid;
  const isFailed = isMine && message.status === 'failed';
  const { selection } = actions;
  const press = useLongPress((point) => actions.openMenu(message, point));
  const hold = useLongPress(isGroup && !isMine ? () => actions.mention(fromUid) : undefined);
  // Pictures and videos show it themselves.
  const tellsProgress = isMine && message.status === 'sending' && kindOf(message).look !== 'media';
  const fraction = useStore(outbox.progress, ({ fractions }) =>
    tellsProgress ? fractions[message.clientMsgId] : undefined,
  );
  // While messages are being selected, a row is one large button.
  const holdBack = (event: SyntheticEvent) => {
    if (selection.isOn) event.stopPropagation();
  };
  const toggle = (event: SyntheticEvent) => {
    if (!selection.isOn) return;
    event.stopPropagation();
    event.preventDefault();
    selection.toggle(message);
  };
  return (
    <div className={css.entry} data-message={msgId || undefined}>
      <RowTime at={message.createdAt} previousAt={props.previousAt} />
      <div
        data-tap
        className={`${css.row} ${isMine ? css.mine : ''}`}
        onPointerDownCapture={holdBack}
        onContextMenuCapture={holdBack}
        onClickCapture={toggle}
        onKeyDownCapture={(event) => ['Enter', ' '].includes(event.key) && toggle(event)}
      >
        <button
          type="button"
          className={css.avatar}
          tabIndex={-1}
          aria-label={sender.name || '头像'}
          onClick={() => actions.chat.openProfile(fromUid)}
          {...hold}
        >
          <VemoAvatar name={props.pictureName} avatar={sender.avatar} size={40} />
        </button>
        <div className={css.column}>
          {isGroup && !isMine && <SenderName sender={sender} />}
          <div className={css.line}>
            {isFailed && (
              <button
                type="button"
                className={css.failed}
                aria-label="重新发送"
                onClick={() => actions.repeat(message)}
              >
                <WarningIcon size={22} />
              </button>
            )}
            {fraction !== undefined && fraction >= 0 && (
              <ProgressRing fraction={fraction} className={css.progress} />
            )}
            <div className={css.bubble} tabIndex={kindOf(message).open ? undefined : 0} {...press}>
              <MessageBubble message={message} isMine={isMine} viewerUid={viewerUid} chat={actions.chat} />
            </div>
          </div>
          {isFailed && <span className={css.reason}>{textOf(message.content.failed_because)}</span>}
          {status &&
            (isGroup ? (
              <button type="button" className={css.readers} onClick={() => actions.openReceipts(message)}>
                {status}
              </button>
            ) : (
              <span className={`${css.status} ${status === '发送中' ? css.sending : ''}`}>{status}</span>
            ))}
        </div>
        <RowMark selection={selection} rowKey={rowKey(message)} />
      </div>
      {isFailed && !isGroup && message.content.need_friend_verify === true && (
        <p className={css.verify}>
          对方开启了朋友验证，你还不是他（她）朋友。请先发送朋友验证请求，对方验证通过后，才能聊天。
          <button type="button" onClick={actions.sendFriendVerify}>
            发送朋友验证
          </button>
        </p>
      )}
    </div>
  );
});

/** By itself, so that hundreds of rows needn't be painted anew when a selection starts. */
function RowMark({ selection, rowKey }: { selection: ChatSelection; rowKey: string }) {
  const mark = useStore(selection, ({ purpose, keys }) => purpose && keys.includes(rowKey));
  if (mark === null) return null;
  return (
    <span className={css.select}>
      <SelectionMark isOn={mark} />
    </span>
  );
}

/** Stands above a message that comes some minutes after the last one. */
export function RowTime({ at, previousAt }: { at: string; previousAt: string | undefined }) {
  return TimeFmt.shouldShowChatTime(previousAt, at) ? (
    <LiveTime className={css.time} text={at} say={TimeFmt.chat} />
  ) : null;
}

const roles: Partial<Record<string, { label: string; className: string | undefined }>> = {
  owner: { label: '群主', className: css.owner },
  admin: { label: '管理员', className: css.admin },
};

function SenderName({ sender: { name, role } }: { sender: Sender }) {
  const badge = roles[role];
  return (
    <div className={css.sender}>
      <span className={css.name}>{name || ' '}</span>
      {badge && <span className={`${css.role} ${badge.className}`}>{badge.label}</span>}
    </div>
  );
}

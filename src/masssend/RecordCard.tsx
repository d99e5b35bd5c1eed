import { memo } from 'react';
import { useStore } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import { TimeFmt } from '@/ui';
import { massSendStore } from './index';
import css from './RecordCard.module.css';
import { massSender } from './sender';
import type { MassSendRecord } from './sending/MassSendRecord';

const shownReasons = 3;

interface RecordCardProps {
  record: MassSendRecord;
  /** Opens its messages for being sent once more. */
  onCompose: () => void;
}

/** One set of messages, who got it and who didn't. */
export const RecordCard = memo(({ record, onCompose }: RecordCardProps) => {
  const { createdAt, items, targets, todo, failures } = record;
  const unit = targets[0]?.groupId ? '个群聊' : '位好友';
  // Once for each target, however many messages it didn't get.
  const reasons = [
    ...new Set(failures.map(({ at, error }) => `${targets[Math.floor(at / items.length)]?.name}：${error}`)),
  ];
  return (
    <article className={css.card}>
      <header>
        <h2>
          {targets.length} {unit}
        </h2>
        <time>{TimeFmt.chat(createdAt)}</time>
      </header>
      <p className={css.names}>{targets.map(({ name }) => name).join('、')}</p>
      <ul className={css.items}>
        {items.map(({ id, preview }) => (
          <li key={id}>
            <ParleyEmojiText text={preview} emojiSize={18} />
          </li>
        ))}
      </ul>
      {failures.length > 0 && (
        <ul className={css.failures}>
          {reasons.slice(0, shownReasons).map((reason) => (
            <li key={reason}>{reason}</li>
          ))}
        </ul>
      )}
      <footer>
        {todo ? <Progress id={record.id} total={todo.length} /> : <Result record={record} />}
        {!todo && failures.length > 0 && (
          <button type="button" onClick={() => void massSender.repeat(record)}>
            重发失败消息
          </button>
        )}
        {!todo && (
          <button type="button" onClick={onCompose}>
            再次发送
          </button>
        )}
      </footer>
    </article>
  );
});

function Progress({ id, total }: { id: string; total: number }) {
  useStore(massSender, (state) => state);
  // Another tab may be the one that sends.
  const done = useStore(massSendStore, () => massSender.doneOf(id));
  return <span role="status">{done === undefined ? '等待发送' : `发送中 ${done}/${total}`}</span>;
}

function Result({ record: { failures } }: { record: MassSendRecord }) {
  if (failures.length === 0) return <span role="status">已全部发送</span>;
  return (
    <span role="status" className={css.failed}>
      {failures.length} 条发送失败
    </span>
  );
}

/*
 * Draws a system line or the remains of a recalled message, with the time above it where `RowTime`
 * shows one. The tip decides the look, the icon, which parts are bold, and whether the text is a
 * button. The row is redrawn only for another message object, another previous time or another
 * wording.
 */
import { memo } from 'react';
import type { ChatMessage } from '@/service';
import { RedPacketIcon, TransferIcon } from '@/ui';
import { RowTime } from './MessageRow';
import rowCss from './MessageRow.module.css';
import type { SystemTip } from './systemTips';
import css from './TipRow.module.css';

interface TipRowProps {
  message: ChatMessage;
  previousAt: string | undefined;
  tip: SystemTip;
  onOpen?: () => void;
}

/** A line of the system between the messages, or what is left of a recalled one. */
export const TipRow = memo(
  function TipRow({ message, previousAt, tip, onOpen }: TipRowProps) {
    const { look, parts, icon, opens } = tip;
    // A tip that opens nothing is a plain `div` without a click handler, so it can't take the
    // keyboard focus as a button would.
    const Shape = opens ? 'button' : 'div';
    return (
      <div className={rowCss.entry} data-message={message.msgId || undefined}>
        <RowTime at={message.createdAt} previousAt={previousAt} />
        <div className={`${css.tip} ${css[look]}`}>
          <Shape className={css.text} onClick={opens && onOpen}>
            {icon === 'redPacket' && <RedPacketIcon size={14} className={css.redPacket} />}
            {icon === 'transfer' && <TransferIcon size={14} className={css.transfer} />}
            {parts.map(({ text, isName }, index) => (isName ? <b key={index}>{text}</b> : text))}
          </Shape>
        </div>
      </div>
    );
  },
  (before, after) =>
    before.message === after.message &&
    before.previousAt === after.previousAt &&
    sayOf(before.tip) === sayOf(after.tip),
);

/**
 * Compares tips by wording, so one built anew with equal text causes no redraw. A new `onOpen`
 * alone causes none either: the row keeps the earlier one.
 */
const sayOf = ({ parts }: SystemTip) => parts.map(({ text }) => text).join('');

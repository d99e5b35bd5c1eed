import type { ReactNode } from 'react';
import { yuan } from '@/base';
import { CheckIcon, TransferIcon } from '@/ui';
import css from './MoneyBubbles.module.css';

interface MoneyCardProps {
  /** The money has been taken, returned or has run out. */
  opened: boolean;
  /** The message is the user's own. */
  outgoing: boolean;
}

interface RedPacketBubbleProps extends MoneyCardProps {
  greeting: string;
  statusText: string;
  coverText: string;
}

export function RedPacketBubble({ greeting, statusText, coverText, ...card }: RedPacketBubbleProps) {
  return (
    <MoneyCard {...card} icon={<Envelope />} watermark footer={['澜朵红包', coverText]}>
      <span className={css.greeting}>{greeting || '恭喜发财，大吉大利'}</span>
      {statusText && <span className={css.packetStatus}>{statusText}</span>}
    </MoneyCard>
  );
}

interface TransferBubbleProps extends MoneyCardProps {
  amountFen: number;
  statusText: string;
}

export function TransferBubble({ amountFen, statusText, ...card }: TransferBubbleProps) {
  const mark = card.opened ? <CheckIcon size={26} /> : <TransferIcon size={22} />;
  return (
    <MoneyCard {...card} icon={<span className={css.disc}>{mark}</span>} footer={['转账']}>
      <span className={css.amount}>{yuan(amountFen)}</span>
      <span className={css.transferStatus}>{statusText}</span>
    </MoneyCard>
  );
}

interface MoneyCardParts extends MoneyCardProps {
  icon: ReactNode;
  watermark?: boolean;
  footer: readonly string[];
  children: ReactNode;
}

function MoneyCard({ opened, outgoing, icon, watermark, footer, children }: MoneyCardParts) {
  return (
    <div className={`${css.money} ${outgoing ? css.outgoing : css.incoming} ${opened ? css.opened : ''}`}>
      <div className={css.card}>
        {watermark && <Watermark />}
        <div className={css.row}>
          <span className={css.icon}>{icon}</span>
          <span className={css.lines}>{children}</span>
        </div>
        <div className={css.footer}>
          {footer.filter(Boolean).map((text) => (
            <span key={text}>{text}</span>
          ))}
        </div>
      </div>
    </div>
  );
}

function Envelope() {
  return (
    <svg width="34" height="40" viewBox="0 0 34 40" aria-hidden="true">
      <rect width="34" height="40" rx="3" fill="#e64340" />
      <rect y="11.2" width="34" height="3" fill="#e6c35c" />
      <circle cx="17" cy="19.2" r="9.5" fill="#f5d76e" />
      <text x="17" y="23.6" fill="#c45c12" fontSize="12" fontWeight="700" textAnchor="middle">
        ¥
      </text>
    </svg>
  );
}

/** A coin that sends out rays. */
function Watermark() {
  return (
    <svg className={css.watermark} width="78" height="70" viewBox="0 0 78 70" aria-hidden="true">
      <g fill="none" stroke="#fff" strokeWidth="2.2" strokeLinecap="round">
        <circle cx="43" cy="33.6" r="18" />
        <circle cx="43" cy="33.6" r="10" />
        <path d="M38.8 10 37.7 3.7M47.2 10 48.3 3.7M55 12.8 58.2 7.2M61.4 18.2 66.3 14.1M65.6 25.4 71.6 23.2M67 33.6H73.4" />
      </g>
    </svg>
  );
}

/*
 * Fills the bank card page while there is no card, with a drawing, the uses of a card and a
 * button. It keeps no state and leaves it to the caller's onAdd where the button leads.
 */
import { ChevronRightIcon, InfoIcon, icon, PlusIcon, ShieldIcon, WalletIcon } from '@/ui';
import css from './EmptyBankCards.module.css';

const BoltIcon = icon('M13 3 5.5 13.5H11L10 21l8-11h-5.5Z');

/** What a card is good for, until there is one. */
export function EmptyBankCards({ onAdd }: { onAdd: () => void }) {
  // The line break in the reason needs the string in braces, since a break in plain JSX text would
  // collapse into a space.
  return (
    <div className={css.body}>
      <Illustration />
      <h2>还没有绑定银行卡</h2>
      <p className={css.reason}>{'添加本人银行卡后，可用于充值、提现\n绑定需完成实名校验，保障资金安全'}</p>
      <ul>
        <li>
          <BoltIcon size={24} />
          快捷充值
        </li>
        <li>
          <WalletIcon size={24} />
          安全提现
        </li>
        <li>
          <ShieldIcon size={24} />
          实名校验
        </li>
      </ul>
      <button type="button" className={css.add} onClick={onAdd}>
        <span className={css.plus}>
          <PlusIcon size={24} />
        </span>
        <span>
          添加银行卡
          <small>须本人实名校验 · 仅支持储蓄卡</small>
        </span>
        <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
      </button>
      <p className={css.note}>
        <InfoIcon size={16} />
        请使用本人名下银行卡，信息不一致将无法通过校验。
      </p>
    </div>
  );
}

/**
 * Later shapes cover earlier ones, so the pale card comes first, then the blue one, then the disc
 * with the plus. A card turns about its middle or close to it, for the pale one 26 + 112 / 2 = 82
 * and 26 + 72 / 2 = 62; if a card moves, that point must move along.
 */
function Illustration() {
  return (
    <svg width="168" height="136" viewBox="0 0 168 136" aria-hidden="true">
      <rect x="26" y="26" width="112" height="72" rx="10" fill="#d5e2f5" transform="rotate(-6.9 82 62)" />
      <g transform="rotate(4.6 88 74)">
        <rect x="30" y="38" width="116" height="74" rx="10" fill="#4a86f0" />
        <g fill="#fff">
          <circle cx="46" cy="54" r="7" opacity="0.5" />
          <rect x="118" y="48" width="17" height="12" rx="3" opacity="0.5" />
          <rect x="40" y="82" width="58" height="6" rx="3" opacity="0.45" />
          <rect x="40" y="94" width="36" height="6" rx="3" opacity="0.3" />
        </g>
      </g>
      <circle cx="140" cy="108" r="17" fill="#fff" />
      <path d="M140 100v16M132 108h16" stroke="#4a86f0" strokeWidth="3" strokeLinecap="round" />
    </svg>
  );
}

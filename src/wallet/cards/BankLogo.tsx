import { BankCatalog } from './BankCatalog';
import css from './BankLogo.module.css';

interface BankLogoProps {
  bankCode: string;
  bankName: string;
  /** The diameter. */
  size: number;
  /** Without the shadow, for coloured and dark grounds. */
  flat?: boolean;
}

/** A seal in the bank's colour on a white disc. */
export function BankLogo({ bankCode, bankName, size, flat = false }: BankLogoProps) {
  const { color, abbr } = BankCatalog.resolve(bankCode, bankName);
  return (
    <span className={`${css.logo} ${flat ? '' : css.raised}`} style={{ width: size, height: size }}>
      <Seal mark={abbr} color={color} size={size * (flat ? 0.78 : 0.86)} />
    </span>
  );
}

/** The same seal, faint and white, in the corner of a card. */
export function BankLogoWatermark({ bankCode, bankName, size }: Omit<BankLogoProps, 'flat'>) {
  return (
    <span className={css.watermark}>
      <Seal mark={BankCatalog.resolve(bankCode, bankName).abbr} color="#ffffff" size={size} />
    </span>
  );
}

function Seal({ mark, color, size }: { mark: string; color: string; size: number }) {
  return (
    <svg width={size} height={size} viewBox="0 0 40 40" style={{ color }} aria-hidden="true">
      <circle cx="20" cy="20" r="17.5" fill="none" stroke="currentColor" strokeWidth="3" />
      <text
        x="20"
        y="27"
        textAnchor="middle"
        fill="currentColor"
        fontSize="19"
        fontWeight="800"
        fontFamily="var(--vemo-font)"
      >
        {mark}
      </text>
    </svg>
  );
}

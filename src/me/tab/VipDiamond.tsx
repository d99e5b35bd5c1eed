import { useId } from 'react';

const rhombus = 'M12 1.92l9.27 10.08L12 22.08 2.73 12Z';

/** The sign of a membership: a golden rhombus with a letter. */
export function VipDiamond() {
  const gold = useId();
  return (
    <svg width="24" height="24" viewBox="0 0 24 24" style={{ flex: 'none' }} aria-hidden="true">
      <linearGradient id={gold} x1="0" y1="0" x2="24" y2="24" gradientUnits="userSpaceOnUse">
        <stop offset="0" stopColor="#ffd54f" />
        <stop offset="0.45" stopColor="#ffb300" />
        <stop offset="1" stopColor="#e67e22" />
      </linearGradient>
      <path
        d={rhombus}
        fill={`url(#${gold})`}
        stroke="#ffffff66"
        style={{ filter: 'drop-shadow(0 0.6px 1.2px #e67e2233)' }}
      />
      <path d="M8.9 8.4L12 16l3.1-7.6" fill="none" stroke="#fff" strokeWidth="2.2" strokeLinejoin="round" />
    </svg>
  );
}

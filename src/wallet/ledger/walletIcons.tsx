/*
 * Draws the two round wallet icons as inline SVG, each giving a shared disc its colour and a white
 * line drawing.
 */
import type { ReactNode } from 'react';

/** Money coming into the wallet. */
export const WalletRechargeIcon = ({ size }: { size: number }) => (
  <Disc size={size} color="#07c160">
    <path d="M20 11v13M14.5 19l5.5 5.5 5.5-5.5M11.5 29.5h17" />
  </Disc>
);

/** Money going out to a bank card. */
export const WalletWithdrawIcon = ({ size }: { size: number }) => (
  <Disc size={size} color="#2b7de9">
    <path d="M20 24.5v-13M14.5 16.5 20 11l5.5 5.5M11.5 29.5h17" />
  </Disc>
);

/**
 * Paths are drawn in a box of 40 by 40 units and scaled to the size asked for. The circle turns
 * off the inherited white stroke and comes before the children, since it would otherwise cover
 * them.
 */
function Disc({ size, color, children }: { size: number; color: string; children: ReactNode }) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 40 40"
      fill="none"
      stroke="#fff"
      strokeWidth="2.6"
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ flex: 'none' }}
      aria-hidden="true"
    >
      <circle cx="20" cy="20" r="20" fill={color} stroke="none" />
      {children}
    </svg>
  );
}

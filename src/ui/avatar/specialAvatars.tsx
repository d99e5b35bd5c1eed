/*
 * Draws fixed tiles as inline SVG, for rows that have no picture of a person. Tile supplies the
 * rounded ground, gradient and shadow, and each avatar lays its shapes on top in grid units, so
 * the drawings scale with the size alone.
 */
import { type ReactNode, useId } from 'react';

interface TileProps {
  /**
   * Side in pixels, from which corner and shadow follow: 50 gives a radius of 11 and a shadow 2 px
   * down with 4 px of blur.
   */
  size: number;
  /** From the upper left to the lower right. */
  colors: readonly [string, string];
  /**
   * SVG shapes in grid units from 0 to 100. They come after the ground, and later ones cover
   * earlier ones.
   */
  children: ReactNode;
}

/** A tile that stands in a list where people have their picture; its drawing is on a grid of 100. */
function Tile({ size, colors, children }: TileProps) {
  // A gradient is looked up by id in the whole document, so several tiles on one page need
  // different ids, or they could be painted in another tile's colours.
  const id = useId();
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 100 100"
      style={{
        flex: 'none',
        borderRadius: size * 0.22,
        boxShadow: `0 ${size * 0.04}px ${size * 0.08}px #0000000f`,
      }}
      aria-hidden="true"
    >
      <linearGradient id={id} x1="0" y1="0" x2="1" y2="1">
        <stop offset="0" stopColor={colors[0]} />
        <stop offset="1" stopColor={colors[1]} />
      </linearGradient>
      <rect width="100" height="100" fill={`url(#${id})`} />
      {children}
    </svg>
  );
}

/** A monitor and a phone, for the conversation with one's own devices. */
export function FileTransferAvatar({ size }: { size: number }) {
  // Shared by the gradient's end, the screens and the phone's outline. The phone overlaps the
  // monitor from x 58 to 66, where only that outline parts white from white, so it has to be drawn
  // after the monitor.
  const blue = '#3a8ee6';
  return (
    <Tile size={size} colors={['#5ba3ee', blue]}>
      <g fill="#fff">
        <rect x="18" y="22" width="48" height="34" rx="4" />
        <rect x="34" y="56" width="16" height="4.5" rx="1" />
        <rect x="28" y="60" width="28" height="3.5" rx="1" />
      </g>
      <rect x="22" y="26" width="40" height="24" rx="2" fill={blue} />
      <rect x="58" y="38" width="22" height="36" rx="4.5" fill="#fff" stroke={blue} strokeWidth="2.5" />
      <rect x="61" y="43" width="16" height="25" rx="2" fill={blue} />
      <rect x="64" y="40.2" width="10" height="1.5" rx="0.75" fill={blue} opacity="0.55" />
    </Tile>
  );
}

/** The pay assistant. */
export function TamsaPayAvatar({ size }: { size: number }) {
  // The sign's strokes repeat the gradient's darker green, so they look cut out of the white
  // shape; change both together.
  return (
    <Tile size={size} colors={['#2ad27b', '#07b057']}>
      <path
        d="M50 22C32.5 22 19 33 19 47c0 8 4.5 15 11.5 19.5L28 78l13.5-7c2.7.600 5.6.900 8.5.900 17.5 0 31-11 31-25S67.5 22 50 22Z"
        fill="#fff"
      />
      <path
        d="M40.5 33.5 50 45l9.5-11.5M50 45v17M40.5 47h19M40.5 54h19"
        fill="none"
        stroke="#07b057"
        strokeWidth="4.6"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Tile>
  );
}

/** The assistant for sending one message to many. */
export function MassSendAvatar({ size }: { size: number }) {
  // The horn's two sound arcs are both centred on y 50: one runs from 41.5 to 58.5, the other from
  // 35 to 65.
  return (
    <Tile size={size} colors={['#ffb64d', '#fa8a1e']}>
      <path
        d="M22 43a4 4 0 0 1 4-4h12l24-14.5a2.5 2.5 0 0 1 3.8 2.1v46.8a2.5 2.5 0 0 1-3.8 2.1L38 61H26a4 4 0 0 1-4-4Z"
        fill="#fff"
      />
      <path d="M33 64h9.5l3 11.5a2.5 2.5 0 0 1-2.4 3.1h-4.4a2.5 2.5 0 0 1-2.4-1.9Z" fill="#fff" />
      <path
        d="M73 41.5a12 12 0 0 1 0 17M79.5 35a21 21 0 0 1 0 30"
        fill="none"
        stroke="#fff"
        strokeWidth="4.5"
        strokeLinecap="round"
      />
    </Tile>
  );
}

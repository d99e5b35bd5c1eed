import type { ReactElement } from 'react';

export interface IconProps {
  /** Side in px. */
  size?: number;
  /** The text colour around it unless told otherwise. */
  color?: string;
  className?: string;
}

export type IconView = (props: IconProps) => ReactElement;

/**
 * An icon of the set: lines 1.7 wide with round ends on a 24 × 24 grid, and solid parts where lines would clog.
 * Icons say nothing to screen readers; the control that holds one has the name. None is cut to its square, which costs
 * the browser more than the lines themselves.
 */
/* @__NO_SIDE_EFFECTS__ */
export function icon(lines: string, solid = ''): IconView {
  return ({ size = 24, color, className }) => (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.7"
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ color, flex: 'none', overflow: 'visible' }}
      className={className}
      aria-hidden="true"
    >
      {lines && <path d={lines} />}
      {solid && <path d={solid} fill="currentColor" stroke="none" />}
    </svg>
  );
}

/** A solid circle. */
/* @__NO_SIDE_EFFECTS__ */
export function dot(x: number, y: number, radius: number): string {
  return `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0Z`;
}

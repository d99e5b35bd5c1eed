/**
 * Lays two circles on one spot: a faint full one as the track and, over it, an arc whose single
 * dash is shifted back by the share still missing.
 */
interface ProgressRingProps {
  /** Between 0 and 1. */
  fraction: number;
  size?: number;
  className?: string;
}

const radius = 9;
/**
 * The circumference, about 56.5, is the arc's dash and gap alike: at a fraction of 0.25 the offset
 * is about 42.4, which leaves a quarter drawn.
 */
const length = 2 * Math.PI * radius;

/** A circle that closes as something gets done, in the text colour around it. */
export function ProgressRing({ fraction, size = 22, className }: ProgressRingProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2.4"
      className={className}
      role="progressbar"
      aria-valuenow={Math.round(fraction * 100)}
    >
      <circle cx="12" cy="12" r={radius} opacity="0.25" />
      <circle
        cx="12"
        cy="12"
        r={radius}
        strokeLinecap="round"
        strokeDasharray={length}
        strokeDashoffset={length * (1 - Math.max(0.04, fraction))}
        transform="rotate(-90 12 12)"
        style={{ transition: 'stroke-dashoffset 160ms linear' }}
      />
    </svg>
  );
}

import { useEffect, useRef, useState } from 'react';
import { type BadgeLook, fadeMs, firstLook, flipMs, nextLook } from './badgeLook';
import css from './FlipUnreadBadge.module.css';

interface VemoFlipUnreadBadgeProps {
  count: number;
  /** A plain dot in place of the number. */
  dot?: boolean;
  fontSize?: number;
  /** Height and least width. */
  size?: number;
  topInset?: number;
}

/** The red count of unread messages: it rolls to a new number, bounces when it grows and fades away at zero. */
export function VemoFlipUnreadBadge({
  count,
  dot = false,
  fontSize = 11.5,
  size = 18,
  topInset = 0,
}: VemoFlipUnreadBadgeProps) {
  const [look, setLook] = useState(() => firstLook(count, dot));
  if (look.count !== count || look.isDot !== dot) setLook(nextLook(look, count, dot));
  const { label, oldLabel, fade, bounces, bounceDelayMs } = look;
  const badge = useRef<HTMLSpanElement>(null);

  useEffect(() => {
    if (!oldLabel) return;
    const timer = setTimeout(() => setLook((was) => ({ ...was, oldLabel: '' })), flipMs);
    return () => clearTimeout(timer);
  }, [oldLabel]);

  useEffect(() => {
    if (fade === 'none') return;
    // A row that moves in its list is put in anew, which would start a motion that is over once more.
    const settled = { fade: 'none' as const, ...(fade === 'out' && { label: '' }) };
    const timer = setTimeout(() => setLook((was) => ({ ...was, ...settled })), fadeMs);
    return () => clearTimeout(timer);
  }, [fade]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the delay belongs to the bounce it came with.
  useEffect(() => {
    if (bounces === 0 || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    const animation = badge.current?.animate(
      [
        { transform: 'scale(1)' },
        { transform: 'scale(1.22)', offset: 0.38 },
        { transform: 'scale(0.92)', offset: 0.66 },
        { transform: 'scale(1)' },
      ],
      { duration: 340, delay: bounceDelayMs },
    );
    return () => animation?.cancel();
  }, [bounces]);

  if (!label) return null;
  return (
    <span ref={badge} className={css.badge} style={{ marginTop: topInset }}>
      {label === '•' ? (
        <span className={`${css.dot} ${css[fade]}`} style={dotSize(size)} />
      ) : (
        <Pill look={look} fontSize={fontSize} size={size} />
      )}
    </span>
  );
}

function dotSize(size: number) {
  const side = size >= 18 ? 10 : 9;
  return { width: side, height: side };
}

function Pill({ look, fontSize, size }: { look: BadgeLook; fontSize: number; size: number }) {
  const { label, oldLabel, fade } = look;
  // A width in numbers, so that it can glide from one to the next.
  const inset = size >= 18 ? 6 : 5;
  const width = label.length < 2 ? size : Math.max(size, label.length * fontSize * 0.6 + 2 * inset);
  return (
    <span
      className={`${css.pill} ${css[fade]}`}
      style={{ width, height: size, borderRadius: size / 2, fontSize }}
    >
      <span className={css.window}>
        {oldLabel && (
          <span key={`out ${oldLabel}`} className={css.rollOut} aria-hidden="true">
            {oldLabel}
          </span>
        )}
        <span key={label} className={oldLabel && css.rollIn}>
          {label}
        </span>
      </span>
    </span>
  );
}

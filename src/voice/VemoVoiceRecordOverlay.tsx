import { createPortal } from 'react-dom';
import { clamp, twoDigits } from '@/base';
import css from './VemoVoiceRecordOverlay.module.css';
import { waveBars } from './waves';

interface RecordOverlayProps {
  cancelling: boolean;
  remainingSec: number;
  level: number;
  tickMs: number;
}

/** Covers the screen and leaves every touch to what lies below. */
export function VemoVoiceRecordOverlay({ cancelling, remainingSec, level, tickMs }: RecordOverlayProps) {
  return createPortal(
    <div className={`${css.overlay} ${cancelling ? css.cancelling : ''}`}>
      <div className={css.countdown}>
        <WaveBars heights={waveBars(level, tickMs, true)} />
        {countdownText(remainingSec)}
        <WaveBars heights={waveBars(level, tickMs, false)} />
      </div>
      <p className={css.hint}>{cancelling ? '松开手指，取消发送' : '手指上滑，取消发送'}</p>
      <div className={css.dome}>
        <svg width="100%" height="210" viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true">
          <path d="M0 100V42Q50 -8 100 42V100Z" fill="currentColor" />
        </svg>
        <SoundGlyph />
      </div>
    </div>,
    document.body,
  );
}

export function countdownText(remainingSec: number): string {
  const seconds = clamp(remainingSec, 0, 60);
  return `倒计时 ${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

function WaveBars({ heights }: { heights: readonly number[] }) {
  return (
    <span className={css.bars}>
      {heights.map((height, i) => (
        <i key={i} style={{ height }} />
      ))}
    </span>
  );
}

/** A dot, and two arcs of 0.84 π around it that open to the right. */
function SoundGlyph() {
  const x = 28 * 0.28;
  const y = 11;
  const arc = (radius: number) => {
    const dx = radius * Math.cos(0.42 * Math.PI);
    const dy = radius * Math.sin(0.42 * Math.PI);
    return `M${x + dx} ${y - dy}A${radius} ${radius} 0 0 1 ${x + dx} ${y + dy}`;
  };
  return (
    <svg
      className={css.glyph}
      width="28"
      height="22"
      fill="none"
      stroke="#ffffff"
      strokeWidth="2.2"
      strokeLinecap="round"
      aria-hidden="true"
    >
      <circle cx={x} cy={y} r="2.6" fill="#ffffff" stroke="none" />
      <path d={arc(6.5) + arc(11.5)} />
    </svg>
  );
}

import { useEffect, useState } from 'react';
import css from './VemoVoiceTranscriptCard.module.css';
import { miniWave, upright } from './waves';
import waves from './waves.module.css';

interface TranscriptCardProps {
  elapsedSec: number;
  level: number;
  cancelling: boolean;
}

const hint = '正在聆听你的声音';
const width = 28;
const height = 18;

/** Lies above the input bar while a note is being recorded. */
export function VemoVoiceTranscriptCard({ elapsedSec, level, cancelling }: TranscriptCardProps) {
  const [shown, setShown] = useState(1);
  useEffect(() => {
    if (cancelling || shown >= hint.length) return;
    const timer = setTimeout(() => setShown(shown + 1), 110);
    return () => clearTimeout(timer);
  }, [cancelling, shown]);
  return (
    <div className={`${css.card} ${cancelling ? css.cancelling : ''}`}>
      <svg
        className={`${waves.wave} ${cancelling ? waves.cancelling : ''}`}
        width={width}
        height={height}
        strokeWidth="2"
        aria-hidden="true"
      >
        <path d={upright(miniWave(level, height), width, height)} />
      </svg>
      <span className={css.hint}>{cancelling ? '松开手指，取消发送' : hint.slice(0, shown)}</span>
      <span className={css.seconds}>{elapsedSec}″</span>
    </div>
  );
}

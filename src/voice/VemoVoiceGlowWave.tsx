import { glowWave, upright } from './waves';
import css from './waves.module.css';

interface GlowWaveProps {
  level: number;
  tickMs: number;
  cancelling: boolean;
}

const width = 110;
const height = 20;

export function VemoVoiceGlowWave({ level, tickMs, cancelling }: GlowWaveProps) {
  return (
    <svg
      className={`${css.wave} ${cancelling ? css.cancelling : ''}`}
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
      strokeWidth="2.4"
      aria-hidden="true"
    >
      <path d={upright(glowWave(level, tickMs, height), width, height)} />
    </svg>
  );
}

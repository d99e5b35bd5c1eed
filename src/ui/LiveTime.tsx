import { useStore } from '@/base';
import { lifecycle } from '@/platform';

interface LiveTimeProps {
  /** A time as the service wrote it. */
  text: string;
  /** Makes words of it that fit the present moment. */
  say: (text: string) => string;
  className?: string;
}

/** A time told from now, as in "5分钟前". It follows the clock, and repaints only when its words change. */
export function LiveTime({ text, say, className }: LiveTimeProps) {
  const words = useStore(minutes, () => say(text));
  return <time className={className}>{words}</time>;
}

const listeners = new Set<() => void>();
let stop: (() => void) | undefined;

const tellAll = () => {
  for (const tell of [...listeners]) tell();
};

/** Tells each minute, and when the user returns: timers sleep with the phone. For as long as anybody listens. */
const minutes = {
  state: null,
  subscribe(listener: () => void) {
    listeners.add(listener);
    stop ??= follow();
    return () => {
      listeners.delete(listener);
      if (listeners.size > 0) return;
      stop?.();
      stop = undefined;
    };
  },
};

function follow(): () => void {
  const ticking = setInterval(tellAll, 60_000);
  const stopWatching = lifecycle.onForegroundChange(tellAll);
  return () => {
    clearInterval(ticking);
    stopWatching();
  };
}

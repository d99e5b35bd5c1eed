import { useStore } from '@/base';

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
let ticking = 0;

/** Tells each minute, for as long as anybody listens. */
const minutes = {
  state: null,
  subscribe(listener: () => void) {
    listeners.add(listener);
    ticking ||= window.setInterval(() => {
      for (const tell of [...listeners]) tell();
    }, 60_000);
    return () => {
      listeners.delete(listener);
      if (listeners.size > 0) return;
      clearInterval(ticking);
      ticking = 0;
    };
  },
};

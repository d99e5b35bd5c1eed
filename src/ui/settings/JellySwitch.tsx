import { useEffect, useRef, useState } from 'react';
import { vibration } from '@/platform';
import css from './JellySwitch.module.css';
import { jellyFrame, switchHeight, switchWidth } from './jellyFrame';

interface VemoJellySwitchProps {
  value: boolean;
  /** Without it the switch is disabled. Once its promise is done, the switch shows what has become of `value`. */
  onChanged?: (value: boolean) => void | Promise<void>;
  'aria-label'?: string;
}

const travelMs = 350;

/** The on/off switch of every settings row. A tap flips it at once, before its owner has agreed. */
export function VemoJellySwitch({ value, onChanged, 'aria-label': label }: VemoJellySwitchProps) {
  const [given, setGiven] = useState(value);
  const [isOn, setOn] = useState(value);
  const isChanging = useRef(false);
  if (given !== value) {
    setGiven(value);
    if (!isChanging.current) setOn(value);
  }

  const latest = useRef(value);
  latest.current = value;
  const owner = useRef(onChanged);
  owner.current = onChanged;
  const wish = useRef(value);
  /** One change at a time, then the newest wish: of two on their way, the older one could arrive last. */
  const send = async () => {
    if (isChanging.current) return;
    isChanging.current = true;
    let isAwaited = false;
    try {
      let sent: boolean;
      do {
        sent = wish.current;
        const change = owner.current?.(sent);
        isAwaited = change !== undefined;
        await change;
      } while (wish.current !== sent);
    } finally {
      isChanging.current = false;
      if (isAwaited) setOn(latest.current);
    }
  };

  const track = useRef<HTMLButtonElement>(null);
  const progress = useRef(value ? 1 : 0);
  useEffect(() => {
    const end = isOn ? 1 : 0;
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) progress.current = end;
    let last = performance.now();
    let frame = 0;
    const step = (now: number) => {
      const moved = Math.max(0, now - last) / travelMs;
      last = now;
      progress.current = isOn ? Math.min(1, progress.current + moved) : Math.max(0, progress.current - moved);
      paint(track.current!, progress.current);
      if (progress.current !== end) frame = requestAnimationFrame(step);
    };
    step(last);
    return () => cancelAnimationFrame(frame);
  }, [isOn]);

  return (
    <button
      ref={track}
      type="button"
      role="switch"
      aria-checked={isOn}
      aria-label={label}
      className={css.track}
      style={{ width: switchWidth, height: switchHeight }}
      disabled={!onChanged}
      onClick={() => {
        vibration.vibrate(8);
        wish.current = !isOn;
        setOn(!isOn);
        void send();
      }}
    >
      <i />
    </button>
  );
}

function paint(track: HTMLElement, progress: number): void {
  const { on, knobLeft, knobWidth } = jellyFrame(progress);
  track.style.setProperty('--on', `${on * 100}%`);
  const knob = track.firstElementChild as HTMLElement;
  knob.style.width = `${knobWidth}px`;
  knob.style.transform = `translateX(${knobLeft}px)`;
}

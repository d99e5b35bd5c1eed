import { type ReactNode, useEffect, useRef, useState } from 'react';
import { clamp, sleep, systemClock } from '@/base';
import { ChevronDownIcon } from '@/ui';
import css from './VemoMomentThreadExpand.module.css';

const staggerMs = 70;
const itemMs = 200;

interface VemoMomentThreadExpandProps {
  /** How many answers there are. Key the component by it: a thread with another one begins folded. */
  count: number;
  itemBuilder: (index: number) => ReactNode;
}

/** The answers to a comment, folded away until somebody wants them. They come and go one by one. */
export function VemoMomentThreadExpand({ count, itemBuilder }: VemoMomentThreadExpandProps) {
  const total = clamp(count, 0, 999);
  const [isOpen, setIsOpen] = useState(false);
  /** The arrow turns as soon as the answers begin to move. */
  const [isUp, setIsUp] = useState(false);
  const [shown, setShown] = useState(0);
  const [leaving, setLeaving] = useState(-1);
  const isBusy = useRef(false);
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  if (total < 1) return null;

  const unfold = async () => {
    setIsOpen(true);
    setIsUp(true);
    for (let next = 1; next <= total && isMounted.current; next++) {
      setShown(next);
      if (next < total) await sleep(systemClock, staggerMs);
    }
  };
  const fold = async () => {
    setIsUp(false);
    for (let left = shown; left > 0 && isMounted.current; left--) {
      setLeaving(left - 1);
      await sleep(systemClock, itemMs);
      setShown(left - 1);
      setLeaving(-1);
      if (left > 1) await sleep(systemClock, staggerMs);
    }
    setIsOpen(false);
  };
  const toggle = async () => {
    if (isBusy.current) return;
    isBusy.current = true;
    await (isOpen ? fold() : unfold());
    isBusy.current = false;
  };

  return (
    <div className={css.thread}>
      {shown > 0 && (
        <div className={css.replies}>
          {Array.from({ length: shown }, (_, at) => (
            <div key={at} className={`${css.reply} ${at === leaving ? css.leaving : ''}`}>
              <div>{itemBuilder(at)}</div>
            </div>
          ))}
        </div>
      )}
      <button type="button" className={css.toggle} aria-expanded={isOpen} onClick={() => void toggle()}>
        {isOpen ? '收起' : `展开 ${total} 条回复`}
        <ChevronDownIcon size={18} className={`${css.arrow} ${isUp ? css.up : ''}`} />
      </button>
    </div>
  );
}

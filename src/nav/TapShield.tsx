import { useEffect, useState } from 'react';
import css from './Layer.module.css';

const momentMs = 600;

/**
 * Lies over what has come or moved by itself, until it has stood still for a moment: whoever was about to tap
 * something else there must not hit it. What it lies in is positioned.
 */
export function TapShield({ movingMs = 0 }: { movingMs?: number }) {
  const [isUp, setIsUp] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsUp(false), movingMs + momentMs);
    return () => clearTimeout(timer);
  }, [movingMs]);
  return isUp && <div data-tap className={css.shield} />;
}

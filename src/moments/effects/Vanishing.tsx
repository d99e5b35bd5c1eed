import { type CSSProperties, type ReactNode, useCallback } from 'react';
import { useStore } from '@/base';
import css from './effects.module.css';
import { closingMs, type Vanishings } from './Vanishings';

interface VanishingProps {
  among: Vanishings;
  /** Without one the thing can't vanish. */
  name: string;
  className?: string;
  children: ReactNode;
}

/** Something that turns to sand when it is deleted. */
export function Vanishing({ among, name, className = '', children }: VanishingProps) {
  const height = useStore(among, (state) => state.closing.get(name));
  const isHidden = useStore(among, (state) => state.hidden.has(name));
  const hold = useCallback(
    (element: HTMLDivElement | null) => (element && name ? among.hold(name, element) : undefined),
    [among, name],
  );
  if (height !== undefined) return <VemoSandCollapse height={height} />;
  return (
    <div ref={hold} className={`${className} ${isHidden ? css.hidden : ''}`}>
      {children}
    </div>
  );
}

/** The space that something has left, while it closes. */
function VemoSandCollapse({ height }: { height: number }) {
  const style = { '--from': `${Math.min(height, 4000)}px`, animationDuration: `${closingMs}ms` };
  return <div className={css.closing} style={style as CSSProperties} />;
}

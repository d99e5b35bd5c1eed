/*
 * Draws a button for each address and hands the position of the pressed one to onPick, keeping no
 * state itself.
 */
import { VemoCachedNetImage } from '@/ui';
import css from './ThumbnailSheet.module.css';

interface ThumbnailSheetProps {
  /**
   * May hold the same address twice, as cells are keyed by position.
   */
  urls: readonly string[];
  /**
   * Counts from 0, as onPick does, while the spoken labels count from 1.
   */
  current: number;
  onPick: (index: number) => void;
}

/** All pictures of the viewer, to jump to one of them. */
export function ThumbnailSheet({ urls, current, onPick }: ThumbnailSheetProps) {
  return (
    <div className={css.sheet}>
      <header className={css.head}>
        <h2>聊天图片</h2>
        <span>共 {urls.length} 张</span>
      </header>
      <div className={css.grid} style={{ height: urls.length > 4 ? 260 : 88 }}>
        {urls.map((url, index) => (
          <button
            key={index}
            type="button"
            aria-label={`第 ${index + 1} 张`}
            aria-current={index === current || undefined}
            className={css.cell}
            onClick={() => onPick(index)}
          >
            <VemoCachedNetImage url={url} width="100%" height="100%" />
          </button>
        ))}
      </div>
    </div>
  );
}

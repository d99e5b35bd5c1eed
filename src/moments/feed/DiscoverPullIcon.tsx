/*
 * Draws the sign over a pulled feed from the pull's state alone: opacity and turn grow with pull /
 * triggerPx, and the text shows from triggerPx until the refresh begins.
 */
import { clamp, useStore } from '@/base';
import { DiscoverPullPicture } from '@/ui';
import css from './DiscoverPage.module.css';
import { type DiscoverPull, triggerPx } from './DiscoverPull';

/** Grows and turns with the pull, and goes on turning while the feed refreshes. */
export function DiscoverPullIcon({ source }: { source: DiscoverPull }) {
  const { pull, isRefreshing, settleMs } = useStore(source, (state) => state);
  // A list on its way back has a pull of 0 already; settleMs above 0 keeps the icon until it
  // arrives.
  if (pull < 1 && !isRefreshing && settleMs === 0) return null;
  const opacity = isRefreshing ? 1 : clamp(pull / triggerPx, 0, 1);
  return (
    <div className={css.pullIcon} style={{ opacity, '--settling': `${settleMs}ms` } as object}>
      <span style={{ rotate: `${pull / triggerPx}turn` }}>
        <span className={isRefreshing ? css.spinning : undefined}>
          <DiscoverPullPicture size={clamp(pull * 0.05 + 32, 32, 40)} />
        </span>
      </span>
      {pull >= triggerPx && !isRefreshing && '松开刷新'}
    </div>
  );
}

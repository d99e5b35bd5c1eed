import { type RefCallback, useState } from 'react';
import { useStore } from '@/base';
import { featureFlags } from '@/session';
import { attachMouseDrag } from '@/ui';
import type { ComposerStore } from './ComposerStore';
import css from './ToolPanel.module.css';
import { ToolTile } from './ToolTile';
import { type ToolRuns, toolsFor } from './tools';

const perPage = 8;

/** The same function each time, or a repaint would end the drag. */
const takeMouse: RefCallback<HTMLElement> = (pager) => (pager ? attachMouseDrag(pager) : undefined);

/** What else can be sent or done from a chat, in pages of eight. */
export function ToolPanel({ composer, runs }: { composer: ComposerStore; runs?: ToolRuns }) {
  // Read for the repaint: every tool depends on switches.
  useStore(featureFlags, (state) => state);
  const [page, setPage] = useState(0);
  const tools = toolsFor(composer.host, featureFlags, runs);
  const pages = Array.from({ length: Math.ceil(tools.length / perPage) }, (_, index) =>
    tools.slice(index * perPage, (index + 1) * perPage),
  );
  if (tools.length === 0) return <p className={css.empty}>暂无可用功能</p>;
  return (
    <div className={css.panel}>
      <div
        ref={takeMouse}
        className={css.pager}
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) =>
          setPage(Math.round(scrollLeft / clientWidth))
        }
      >
        {pages.map((tiles, index) => (
          <div key={index} className={css.page}>
            {tiles.map(({ id, label, icon, run }) => (
              <ToolTile key={id} label={label} icon={icon} onTap={() => run(composer)} />
            ))}
          </div>
        ))}
      </div>
      {pages.length > 1 && (
        <div className={css.dots}>
          {pages.map((_, index) => (
            <span key={index} className={index === page ? css.current : css.dot} />
          ))}
        </div>
      )}
    </div>
  );
}

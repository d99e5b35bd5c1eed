/*
 * Draws the viewer's close button above and its tools below. Saving goes straight to the store,
 * while the other actions are handed to the owner through callbacks. What the store says about
 * saving and the original picture decides which buttons are shown, blocked or spinning.
 */
import type { ReactNode } from 'react';
import { useStore } from '@/base';
import { CloseIcon, DownloadIcon, MoreIcon, SearchIcon, Spinner } from '@/ui';
import { formatBytes } from './formatBytes';
import type { ImageViewerStore } from './ImageViewerStore';
import css from './ViewerBars.module.css';
import { ForwardIcon, GridIcon } from './viewerIcons';

export function TopBar({ onClose }: { onClose: () => void }) {
  return (
    <div className={css.top}>
      <button type="button" aria-label="关闭" className={css.close} onClick={onClose}>
        <CloseIcon size={26} />
      </button>
    </div>
  );
}

interface BottomToolsProps {
  viewer: ImageViewerStore;
  onOriginal: () => void;
  onForward: () => void;
  onGrid: () => void;
  onMore: () => void;
}

export function BottomTools({ viewer, onOriginal, onForward, onGrid, onMore }: BottomToolsProps) {
  // While a save runs, its tool gets no onTap, so a second one can't be started from here.
  const saving = useStore(viewer, (state) => state.saving);
  return (
    <div className={css.bottom}>
      <OriginalButton viewer={viewer} onTap={onOriginal} />
      <div className={css.tools}>
        <Tool label="转发" onTap={onForward}>
          <ForwardIcon size={18} />
        </Tool>
        <Tool label="保存图片" onTap={saving ? undefined : () => viewer.save()}>
          {saving ? <Spinner size={16} color="#ffffffb3" /> : <DownloadIcon size={17} />}
        </Tool>
        <Tool label="全部图片" onTap={onGrid}>
          <GridIcon size={16} />
        </Tool>
        <Tool label="更多" onTap={onMore}>
          <MoreIcon size={20} />
        </Tool>
      </div>
    </div>
  );
}

function OriginalButton({ viewer, onTap }: { viewer: ImageViewerStore; onTap: () => void }) {
  const isOffered = useStore(viewer, () => viewer.offersOriginal);
  const isLoading = useStore(viewer, (state) => state.loadingOriginal);
  // A size not known yet counts as 0, for which formatBytes gives an empty text, and trim then
  // drops the space. 1536 bytes show as 1.5K.
  const size = useStore(viewer, ({ byteSizes, index }) => formatBytes(byteSizes[index] ?? 0));
  // Stands below the hooks, which have to run in the same order in every render.
  if (!isOffered) return null;
  return (
    <button type="button" className={css.original} disabled={isLoading} onClick={onTap}>
      {isLoading ? <Spinner size={14} color="#ffffffb3" /> : <SearchIcon size={15} />}
      <span>{`查看原图 ${size}`.trim()}</span>
    </button>
  );
}

/**
 * Leaving out onTap is the way to disable a tool.
 */
function Tool({ label, onTap, children }: { label: string; onTap?: () => void; children: ReactNode }) {
  return (
    <button type="button" aria-label={label} className={css.tool} disabled={!onTap} onClick={onTap}>
      <span>{children}</span>
    </button>
  );
}

import { Children, Fragment, type ReactNode } from 'react';
import { useStore } from '@/base';
import { vibration } from '@/platform';
import { featureFlags } from '@/session';
import { CommentIcon, type IconView, ShareIcon } from '@/ui';
import css from './VemoMomentActionBar.module.css';
import { VemoMomentLikeBurst } from './VemoMomentLikeBurst';

interface VemoMomentActionBarProps {
  isLiked: boolean;
  onLike: () => boolean;
  onComment: () => void;
  onShare?: () => void;
}

/** What can be done with a moment, as far as it isn't switched off. */
export function VemoMomentActionBar({ isLiked, onLike, onComment, onShare }: VemoMomentActionBarProps) {
  const mayLike = useStore(featureFlags, () => featureFlags.visible('moments_like'));
  const mayComment = useStore(featureFlags, () => featureFlags.visible('moments_comment'));
  return (
    <Parted>
      {mayLike && <VemoMomentLikeBurst liked={isLiked} onTap={onLike} label="赞" />}
      {mayComment && <Item icon={CommentIcon} label="评论" onTap={onComment} />}
      {onShare && <Item icon={ShareIcon} label="分享" onTap={onShare} />}
    </Parted>
  );
}

function Parted({ children }: { children: ReactNode }) {
  const entries = Children.toArray(children);
  if (entries.length === 0) return null;
  return (
    <div className={css.bar}>
      {entries.map((entry, at) => (
        <Fragment key={at}>
          {at > 0 && <i aria-hidden="true">|</i>}
          {entry}
        </Fragment>
      ))}
    </div>
  );
}

function Item({ icon: Icon, label, onTap }: { icon: IconView; label: string; onTap: () => void }) {
  const tap = () => {
    vibration.vibrate(5);
    onTap();
  };
  return (
    <button type="button" className={css.item} onClick={tap}>
      <Icon size={18} />
      {label}
    </button>
  );
}

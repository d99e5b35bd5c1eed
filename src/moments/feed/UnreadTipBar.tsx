/*
 * A button with the latest person's picture, or a plain icon when the address is empty or fails to
 * load, and a count that reads 99+ from 100 on.
 */
import { MeIcon, VemoCachedNetImage } from '@/ui';
import css from './DiscoverPage.module.css';

/** Says that others have done something with the user's moments. */
export function UnreadTipBar({ count, avatar, onTap }: { count: number; avatar: string; onTap: () => void }) {
  const nobody = (
    <span className={css.nobody}>
      <MeIcon size={22} />
    </span>
  );
  return (
    <button type="button" className={css.news} onClick={onTap}>
      {avatar ? <VemoCachedNetImage url={avatar} width={32} height={32} error={nobody} /> : nobody}
      {count < 100 ? count : '99+'}条新消息
    </button>
  );
}

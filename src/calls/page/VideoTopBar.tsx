import { AddFriendIcon, LockIcon } from '@/ui';
import css from './CallPage.module.css';
import { SmallWindowIcon } from './icons';

interface VideoTopBarProps {
  title: string;
  hint: string;
  tell: (text: string) => void;
}

export function VideoTopBar({ title, hint, tell }: VideoTopBarProps) {
  return (
    <header className={css.topBar}>
      <div className={css.title}>
        {title}
        {hint && <small role="status">{hint}</small>}
      </div>
      <button type="button" aria-label="小窗" onClick={() => tell('小窗模式即将上线')}>
        <SmallWindowIcon />
      </button>
      <span className={css.space} />
      <button type="button" aria-label="锁定" onClick={() => tell('已锁定通话界面')}>
        <LockIcon />
      </button>
      <button type="button" aria-label="添加成员" onClick={() => tell('群视频通话即将上线')}>
        <AddFriendIcon />
      </button>
    </header>
  );
}

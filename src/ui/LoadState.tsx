import { Button } from './Button';
import css from './LoadState.module.css';
import { Spinner } from './Spinner';

/** Stands for a view whose code is still loading; with `retry`, for one that could not be shown. */
export function LoadState({ retry }: { retry?: () => void }) {
  if (!retry)
    return (
      <div className={css.waiting}>
        <Spinner />
      </div>
    );
  return (
    <div className={css.failure}>
      <p>页面加载失败</p>
      <Button look="text" onClick={retry}>
        重试
      </Button>
    </div>
  );
}

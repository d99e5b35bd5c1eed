import { Button } from './Button';
import { Page } from './Page';
import css from './PageFallback.module.css';
import { Spinner } from './Spinner';

/** The frame of a page that is still loading, or that could not be shown. */
export function PageFallback({ retry }: { retry?: () => void }) {
  return (
    <Page>
      {retry ? (
        <div className={css.failure}>
          <p>页面加载失败</p>
          <Button look="text" onClick={retry}>
            重试
          </Button>
        </div>
      ) : (
        <div className={css.waiting}>
          <Spinner />
        </div>
      )}
    </Page>
  );
}

import { LoadState } from './LoadState';
import { Page } from './Page';

/** The frame of a page that is still loading, or that could not be shown. */
export function PageFallback({ retry }: { retry?: () => void }) {
  return (
    <Page>
      <LoadState retry={retry} />
    </Page>
  );
}

/*
 * Shows a Blob as a zoomable picture on a black page of its own, with a button that leads back.
 * The Blob is wrapped once before the page opens, so each render gets the same file object.
 */
import { useEffect } from 'react';
import { nav, usePage } from '@/nav';
import { type LocalFile, localFile } from '@/platform';
import { BackButton, blackenSystemBars, VemoAssetImage } from '@/ui';
import css from './AlbumSendPreview.module.css';
import { PinchZoom } from './PinchZoom';

/** Shows a picture of the device that the service doesn't have yet. */
export async function openLocalPicture(content: Blob): Promise<void> {
  const file = localFile(content);
  await nav.show('page', () => <LocalPicturePage file={file} />, { transition: 'fade' });
}

function LocalPicturePage({ file }: { file: LocalFile }) {
  const page = usePage();
  // Passed as the effect itself, so whatever function it returns is run by React when the page
  // goes.
  useEffect(blackenSystemBars, []);
  return (
    <div className={css.page} data-testid="local-picture">
      <PinchZoom>
        <VemoAssetImage asset={file} fit="contain" />
      </PinchZoom>
      <header className={css.top}>
        <BackButton onClick={page.back} />
      </header>
    </div>
  );
}

/*
 * Shows a thumbnail at once if the library already has it, otherwise asks for it and renders
 * nothing until it comes.
 */
import { useEffect, useState } from 'react';
import { VemoAssetImage } from '@/ui';
import type { PhotoLibrary } from './PhotoLibrary';

interface AssetThumbnailProps {
  library: PhotoLibrary;
  id: string;
  fit?: 'cover' | 'contain';
}

/** The small picture of an asset, as large as the box around it. */
export function AssetThumbnail({ library, id, fit }: AssetThumbnailProps) {
  // The file is kept with its id, so that after a change of id the old picture isn't shown for the
  // new asset.
  const [made, setMade] = useState(() => ({ id, file: library.peekThumbnail(id) }));
  useEffect(() => {
    // Aborting withdraws a wish still waiting in the library, and keeps a late answer out of the
    // state.
    const end = new AbortController();
    void library.thumbnail(id, end.signal).then((file) => {
      if (!end.signal.aborted) setMade((was) => (was.id === id && was.file === file ? was : { id, file }));
    });
    return () => end.abort();
  }, [library, id]);
  return made.id === id && made.file ? <VemoAssetImage asset={made.file} fit={fit} /> : null;
}

/*
 * Shows a thumbnail from whichever source it has. A picked file is drawn directly, a web address
 * goes to the network image, and any other string is looked up among the kept files. The fallback
 * stands in when there is no source or the kept file is gone.
 */
import { type ReactNode, useEffect, useState } from 'react';
import type { LocalFile } from '@/platform';
import { AppLogo, VemoAssetImage, VemoCachedNetImage } from '@/ui';
import type { Thumbnail } from '../draft/ChatExportDraft';
import { keptFile } from '../file/exportFiles';
import css from './ThumbPreview.module.css';

interface ThumbPreviewProps {
  source: Thumbnail | undefined;
  /** Stands there when there is no picture to be had. */
  fallback?: ReactNode;
}

/** A record's picture, which fills the box around it. */
export function ThumbPreview({ source, fallback = <AppLogo size={36} radius={6} /> }: ThumbPreviewProps) {
  // An empty string counts as no picture too.
  return (
    <span className={css.thumb}>{source ? <Picture source={source} fallback={fallback} /> : fallback}</span>
  );
}

function Picture({ source, fallback }: { source: Thumbnail; fallback: ReactNode }) {
  if (typeof source !== 'string') return <VemoAssetImage asset={source} />;
  if (/^https?:/.test(source))
    return <VemoCachedNetImage url={source} width="100%" height="100%" error={fallback} />;
  // The key remounts the component for a new address, so the previous file or 'missing' doesn't
  // linger while the next one loads.
  return <KeptPicture key={source} address={source} fallback={fallback} />;
}

function KeptPicture({ address, fallback }: { address: string; fallback: ReactNode }) {
  const [file, setFile] = useState<LocalFile | 'missing'>();
  useEffect(() => {
    void keptFile(address).then((found) => setFile(found ?? 'missing'));
  }, [address]);
  if (file === 'missing') return fallback;
  // Until the lookup is done, file is undefined and nothing is drawn, not even the fallback.
  return file && <VemoAssetImage asset={file} />;
}

import { useEffect, useState } from 'react';
import { clamp } from '@/base';
import { smallPicture } from '@/media';
import { imageCodec, type LocalFile } from '@/platform';
import {
  BrokenImageIcon,
  CheckIcon,
  CloseIcon,
  ProgressRing,
  RefreshIcon,
  Spinner,
  VemoAssetImage,
  VemoCachedNetImage,
} from '@/ui';
import css from './VemoUploadBrushThumb.module.css';

interface VemoUploadBrushThumbProps {
  label: string;
  /** Shown rather than the address, which the device would have to load. */
  file?: LocalFile;
  url: string;
  /** Between 0 and 1. */
  progress: number;
  uploading: boolean;
  done: boolean;
  failed: boolean;
  onRemove?: () => void;
  onRetry: () => void;
}

/** A picture that is being uploaded. The veil over it is wiped away as that goes on. */
export function VemoUploadBrushThumb(props: VemoUploadBrushThumbProps) {
  const { label, file, url, uploading, done, failed, onRemove, onRetry } = props;
  const progress = clamp(props.progress, 0, 1);
  return (
    <li className={css.tile} aria-label={label}>
      {file ? <DevicePicture file={file} /> : <VemoCachedNetImage url={url} error={<Broken />} />}
      {!done && <span className={css.veil} style={{ height: `${(1 - progress) * 100}%` }} />}
      {uploading && !done && !failed && (
        <span className={css.middle}>
          {progress > 0.02 ? (
            <ProgressRing fraction={progress} size={28} />
          ) : (
            <Spinner size={28} color="#fff" label="等待上传" />
          )}
        </span>
      )}
      {failed && (
        <button type="button" className={css.retry} onClick={onRetry}>
          <RefreshIcon size={22} />
          重试
        </button>
      )}
      {done && (
        <span className={css.middle}>
          <span className={css.check}>
            <CheckIcon size={18} />
          </span>
        </span>
      )}
      {onRemove && !uploading && (
        <button type="button" className={css.remove} aria-label="移除图片" onClick={onRemove}>
          <CloseIcon size={14} />
        </button>
      )}
    </li>
  );
}

const thumbSide = 480;

/** Nine pictures as they were taken would be too much for many phones. */
function DevicePicture({ file }: { file: LocalFile }) {
  const [small, setSmall] = useState<LocalFile | 'broken'>();
  useEffect(() => {
    let isWanted = true;
    smallPicture(imageCodec, file.blob, thumbSide)
      .catch(() => undefined)
      .then((made) => isWanted && setSmall(made ?? 'broken'));
    return () => {
      isWanted = false;
    };
  }, [file]);
  return small === 'broken' ? <Broken /> : small && <VemoAssetImage asset={small} />;
}

function Broken() {
  return (
    <span className={css.broken}>
      <BrokenImageIcon size={28} />
    </span>
  );
}

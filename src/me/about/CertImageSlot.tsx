import { useState } from 'react';
import { CertWatermarkOverlay, FileIcon, SearchIcon, Spinner, useLongPress } from '@/ui';
import css from './CertImageSlot.module.css';
import { addressOf, refuseToSave } from './certs';

interface CertImageSlotProps {
  picture: string;
  title: string;
  onOpen: () => void;
}

/** A certificate's picture, marked all over. It opens, but is not to be saved. */
export function CertImageSlot({ picture, title, onOpen }: CertImageSlotProps) {
  const [state, setState] = useState<'loading' | 'ready' | 'missing'>('loading');
  const press = useLongPress(state === 'ready' ? refuseToSave : undefined);
  return (
    <button
      type="button"
      className={css.slot}
      data-tall={picture.includes('04_app_filing') || undefined}
      aria-label={title}
      disabled={state !== 'ready'}
      onClick={onOpen}
      {...press}
    >
      {state !== 'missing' && (
        <img
          src={addressOf(picture)}
          alt=""
          draggable={false}
          hidden={state !== 'ready'}
          onLoad={() => setState('ready')}
          onError={() => setState('missing')}
        />
      )}
      {state === 'ready' ? (
        <>
          <CertWatermarkOverlay compact />
          <span className={css.badge}>
            <SearchIcon size={14} />
            查看大图
          </span>
        </>
      ) : (
        <span className={css.empty}>
          {state === 'loading' ? <Spinner size={20} /> : <FileIcon size={28} />}
          {state === 'loading' ? '加载中…' : '证书图片待上传'}
          <small>{title}</small>
        </span>
      )}
    </button>
  );
}

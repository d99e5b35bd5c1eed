import type { CSSProperties, ReactNode } from 'react';
import css from './pictures.module.css';
import { useImage } from './useImage';

interface VemoCachedNetImageProps {
  url: string;
  width?: number | string;
  height?: number | string;
  fit?: CSSProperties['objectFit'];
  /** Shown until the first picture is there. */
  placeholder?: ReactNode;
  /** Shown when there is no picture to be had. */
  error?: ReactNode;
  alt?: string;
  className?: string;
}

/** A picture of the service or the web, kept on the device. */
export function VemoCachedNetImage(props: VemoCachedNetImageProps) {
  const { url, width, height, fit = 'cover', placeholder, error, alt = '', className = '' } = props;
  const { address, state, onError } = useImage(url);
  if (state === 'failed') return error ?? null;
  if (!address) return placeholder ?? <span className={css.empty} style={{ width, height }} />;
  return (
    <img
      className={`${css.picture} ${className}`}
      style={{ width, height, objectFit: fit }}
      src={address}
      alt={alt}
      draggable={false}
      onError={onError}
    />
  );
}

import css from './CertWatermarkOverlay.module.css';

/** Fills the positioned box around a certificate's picture; touches pass through. Compact is for thumbnails. */
export function CertWatermarkOverlay({ compact = false }: { compact?: boolean }) {
  return (
    <div className={css.overlay}>
      <span className={compact ? css.compact : css.full}>仅用于澜朵 APP和官网公示使用，再次复印无效</span>
    </div>
  );
}

import { type ReactNode, useMemo } from 'react';
import { qrMatrix } from './qrMatrix';
import css from './StyledQr.module.css';

interface VemoStyledQrProps {
  data: string;
  color: string;
  size: number;
  /** A picture over the centre, drawn to fill 18 % of the size. */
  logo?: ReactNode;
  /** See `qrMatrix`. */
  ecc?: 'L' | 'H';
}

/** A QR code on a white card, in both themes: readers want it dark on light. */
export function VemoStyledQr({ data, color, size, logo, ecc }: VemoStyledQrProps) {
  const matrix = useMemo(() => qrMatrix(data, ecc), [data, ecc]);
  return (
    <div className={css.card}>
      <div className={css.code} style={{ width: size, height: size }}>
        {matrix && (
          <svg viewBox={`0 0 ${matrix.length} ${matrix.length}`} shapeRendering="crispEdges" role="img">
            <title>二维码</title>
            <path d={pathOf(matrix)} fill={color} />
          </svg>
        )}
        {logo && (
          <div className={css.logo} style={{ width: size * 0.2, height: size * 0.2, padding: size * 0.008 }}>
            {logo}
          </div>
        )}
      </div>
    </div>
  );
}

/** One bar for each run of dark modules. */
function pathOf(matrix: boolean[][]): string {
  return matrix
    .flatMap((row, y) =>
      [...row.map(Number).join('').matchAll(/1+/g)].map(
        ({ index, 0: run }) => `M${index} ${y}h${run.length}v1h-${run.length}z`,
      ),
    )
    .join('');
}

/*
 * Groups rows in their order by estimated height, so that PagePainter gets a long chat in
 * portions. The estimates needn't be exact, as sheets are cut later by measured heights.
 */
import type { CaptureRow, TextRun } from './CaptureRow';

const pageLimit = 2800;

/** Rows that are drawn in one go, by what their heights are likely to be. */
export function paginate(rows: readonly CaptureRow[]): CaptureRow[][] {
  const pages: CaptureRow[][] = [];
  // Makes the first row open a page; no rows give no pages.
  let filled = Number.POSITIVE_INFINITY;
  for (const row of rows) {
    const height = estimatedHeight(row);
    if (filled + height > pageLimit) {
      pages.push([]);
      filled = 0;
    }
    pages.at(-1)!.push(row);
    filled += height;
  }
  return pages;
}

export function estimatedHeight(row: CaptureRow): number {
  if (row.kind === 'notice') return 36;
  const around = row.name ? 30 : 14;
  if ('picture' in row.body) return around + 168;
  const lines = Math.ceil(visualUnits(row.body.runs) / 17);
  return around + Math.min(80, lines) * 22 + 20;
}

function visualUnits(runs: readonly TextRun[]): number {
  const units = runs.reduce((sum, { text, picture }) => sum + (picture ? 2.2 : [...text].length), 0);
  // Even an empty bubble is one line high.
  return units || 1;
}

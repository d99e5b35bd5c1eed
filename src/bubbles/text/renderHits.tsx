/*
 * Splits a text into plain strings and drawn hits, in order.
 */
import { Fragment, type ReactNode } from 'react';
import type { TextHit } from './textHits';

/** The text with each hit as the caller draws it. */
export function renderHits(
  text: string,
  hits: readonly TextHit[],
  render: (hit: TextHit) => ReactNode,
): ReactNode[] {
  const pieces: ReactNode[] = [];
  let cursor = 0;
  // Hits must rise by start and not overlap: `cursor` jumps to each end, and going back would
  // repeat text.
  for (const hit of hits) {
    if (cursor < hit.start) pieces.push(text.slice(cursor, hit.start));
    pieces.push(<Fragment key={hit.start}>{render(hit)}</Fragment>);
    cursor = hit.end;
  }
  if (cursor < text.length) pieces.push(text.slice(cursor));
  return pieces;
}

import { useMemo, useState } from 'react';
import { cutText } from '@/base';
import type { ParamsOf } from '@/nav';
import { LongList } from '@/peopleList';
import { Page } from '@/ui';
import css from './LongTextPage.module.css';
import { VemoChatLinkifyText } from './VemoChatLinkifyText';

const longestPart = 1000;
const usualHeightPx = 400;

/** A text of any length, to read; see the route. */
export default function LongTextPage({ text }: ParamsOf<'long-text'>) {
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const rows = useMemo(
    () =>
      partsOf(text).map((part, key) => ({
        key,
        heightPx: usualHeightPx,
        render: () => <VemoChatLinkifyText className={css.part} text={part} linkify />,
      })),
    [text],
  );
  return (
    <Page title="全文" bodyRef={setScroller} background="var(--vemo-cell-bg)">
      <div className={css.text}>
        <LongList rows={rows} scroller={scroller} isMeasured />
      </div>
    </Page>
  );
}

/** The text in pieces that are cheap to lay out. They end where a line does, else where a sentence or emoji may. */
export function partsOf(text: string): string[] {
  const parts: string[] = [];
  for (let rest = text; rest; ) {
    let part = cutText(rest, longestPart);
    if (part !== rest) part = (/^.*\n/s.exec(part) ?? /^.*[\s\]。，！？]/s.exec(part) ?? [part])[0];
    parts.push(part.replace(/\n$/, ''));
    rest = rest.slice(part.length);
  }
  return parts;
}

import { type Key, type ReactNode, useMemo, useRef, useState } from 'react';
import { useListTop } from '@/ui';
import css from './LetteredList.module.css';
import { LetterIndex } from './LetterIndex';
import { LongList, type LongListHandle, type LongListRow } from './LongList';
import type { LetterSection } from './letterOf';
import { SectionLabel, sectionLabelHeight } from './SectionLabel';

interface LetteredListProps<Person> {
  sections: readonly LetterSection<Person>[];
  keyOf: (person: Person) => Key;
  /** A row of 56 px. The same function as before leaves the rows as they are. */
  render: (person: Person) => ReactNode;
  /** Where the lines between the rows begin. */
  lineFromPx: number;
  /** What was searched for. Another list begins at its top; see `useListTop`. */
  query?: string;
  /** Stands in the place of an empty list. */
  nobody?: string;
  /** Scrolls with the list, above it. */
  above?: ReactNode;
  hasIndex?: boolean;
  /** Letters without people lead to the next one that has some. */
  opensAllLetters?: boolean;
}

/** People under the letters of their names, with all letters at the right edge. It fills the flex box around it. */
export function LetteredList<Person>({
  sections,
  keyOf,
  render,
  lineFromPx,
  query,
  nobody,
  above,
  hasIndex = true,
  opensAllLetters = false,
}: LetteredListProps<Person>) {
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  useListTop(query, () => scroller);
  const list = useRef<LongListHandle>(null);
  const [letter, setLetter] = useState('A');
  const present = useMemo(() => new Set(sections.map((section) => section.letter)), [sections]);
  const rows = useMemo(
    () =>
      sections.flatMap(({ letter, people }): LongListRow[] => [
        { key: letter, heightPx: sectionLabelHeight, render: () => <SectionLabel text={letter} /> },
        ...people.map((person, at) => ({
          key: keyOf(person),
          heightPx: 56,
          lineFromPx: at < people.length - 1 ? lineFromPx : undefined,
          render: () => render(person),
        })),
      ]),
    [sections, keyOf, render, lineFromPx],
  );
  const jumpTo = (wanted: string) => {
    const next = [...present].find((other) => other !== '#' && other >= wanted);
    const target = present.has(wanted) ? wanted : next;
    setLetter(target ?? wanted);
    if (target) list.current?.jumpTo(target, 160);
  };
  return (
    <div className={css.list}>
      <div ref={setScroller} className={css.scroller}>
        {above}
        {nobody && rows.length === 0 && <p className={css.nobody}>{nobody}</p>}
        <LongList ref={list} rows={rows} scroller={scroller} />
      </div>
      {hasIndex && (
        <LetterIndex current={letter} present={present} opensAll={opensAllLetters} onPick={jumpTo} />
      )}
    </div>
  );
}

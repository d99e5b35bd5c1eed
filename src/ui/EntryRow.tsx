import type { ReactNode } from 'react';
import css from './EntryRow.module.css';

interface EntryRowProps {
  avatar: ReactNode;
  title: ReactNode;
  /** Stands at the end of the title's line. */
  time?: string;
  detail?: ReactNode;
  /** What may take two lines. */
  longText?: 'title' | 'detail' | 'both';
  /** Stands at the row's end, within what is tapped. */
  picture?: ReactNode;
  onTap: () => void;
  /** Stands beside what is tapped. */
  children?: ReactNode;
}

/** A person, a chat or a message in a list. */
export function EntryRow(props: EntryRowProps) {
  const { avatar, title, time, detail, longText, picture, onTap, children } = props;
  const linesOf = (text: 'title' | 'detail') =>
    longText === text || longText === 'both' ? css.twoLines : css.oneLine;
  return (
    <li className={css.row}>
      <button type="button" className={css.content} onClick={onTap}>
        {avatar}
        <span className={css.texts}>
          <span className={css.line}>
            <span className={linesOf('title')}>{title}</span>
            {time && <time>{time}</time>}
          </span>
          {detail && <span className={`${css.detail} ${linesOf('detail')}`}>{detail}</span>}
        </span>
        {picture}
      </button>
      {children}
    </li>
  );
}

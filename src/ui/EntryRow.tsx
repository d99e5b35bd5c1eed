import type { ReactNode } from 'react';
import css from './EntryRow.module.css';

interface EntryRowProps {
  avatar: ReactNode;
  title: ReactNode;
  /** Stands at the end of the title's line. */
  time?: string;
  detail?: ReactNode;
  /** The longer one of the two texts may take two lines. */
  longText?: 'title' | 'detail';
  /** Stands at the row's end, within what is tapped. */
  picture?: ReactNode;
  onTap: () => void;
  /** Stands beside what is tapped. */
  children?: ReactNode;
}

/** A person, a chat or a message in a list. */
export function EntryRow(props: EntryRowProps) {
  const { avatar, title, time, detail, longText, picture, onTap, children } = props;
  return (
    <li className={css.row}>
      <button type="button" className={css.content} onClick={onTap}>
        {avatar}
        <span className={css.texts}>
          <span className={css.line}>
            <span className={longText === 'title' ? css.twoLines : css.oneLine}>{title}</span>
            {time && <time>{time}</time>}
          </span>
          {detail && (
            <span className={`${css.detail} ${longText === 'detail' ? css.twoLines : css.oneLine}`}>
              {detail}
            </span>
          )}
        </span>
        {picture}
      </button>
      {children}
    </li>
  );
}

import css from './LetterIndex.module.css';
import { allLetters } from './letterOf';

interface LetterIndexProps {
  current: string;
  /** Letters without people are pale, and take no taps unless the list opens all. */
  present: ReadonlySet<string>;
  opensAll?: boolean;
  onPick: (letter: string) => void;
}

/** All letters at the right edge of a list; the box around it has to be positioned. */
export function LetterIndex({ current, present, opensAll = false, onPick }: LetterIndexProps) {
  return (
    <nav className={css.index} aria-label="字母索引">
      {allLetters.map((letter) => (
        <button
          key={letter}
          type="button"
          data-absent={!present.has(letter) || undefined}
          disabled={!opensAll && !present.has(letter)}
          aria-current={letter === current || undefined}
          onClick={() => onPick(letter)}
        >
          <span>{letter}</span>
        </button>
      ))}
    </nav>
  );
}

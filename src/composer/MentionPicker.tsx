import { type ReactNode, useState } from 'react';
import { nav } from '@/nav';
import { CheckIcon, GroupIcon, VemoAvatar } from '@/ui';
import type { MentionCandidate, MentionChoice } from './ComposerStore';
import css from './MentionPicker.module.css';
import { everyone } from './mentions';

const title = '选择提醒的人';

/** Lets the user choose whom to mention. Undefined when the user left without a choice. */
export function pickMentions(members: readonly MentionCandidate[]): Promise<MentionChoice | undefined> {
  return nav.show<MentionChoice>('sheet', (close) => <MentionPicker members={members} close={close} />, {
    label: title,
  });
}

interface MentionPickerProps {
  members: readonly MentionCandidate[];
  close: (choice?: MentionChoice) => void;
}

function MentionPicker({ members, close }: MentionPickerProps) {
  const [query, setQuery] = useState('');
  const [atAll, setAtAll] = useState(false);
  /** In the order in which they were chosen. */
  const [chosen, setChosen] = useState<readonly MentionCandidate[]>([]);
  const wanted = query.trim().toLowerCase();
  const shown = members.filter(({ name }) => name.toLowerCase().includes(wanted));

  const toggleAll = () => {
    setAtAll(!atAll);
    setChosen([]);
  };
  const toggle = (member: MentionCandidate) => {
    setAtAll(false);
    setChosen(chosen.includes(member) ? chosen.filter((other) => other !== member) : [...chosen, member]);
  };

  return (
    <div className={css.picker}>
      <header className={css.header}>
        <button type="button" className={css.cancel} onClick={() => close()}>
          取消
        </button>
        <h2 className={css.title}>{title}</h2>
        <button
          type="button"
          className={css.finish}
          disabled={!atAll && chosen.length === 0}
          onClick={() => close({ atAll, members: chosen })}
        >
          {chosen.length > 0 ? `完成(${chosen.length})` : '完成'}
        </button>
      </header>
      <div className={css.search}>
        <input
          type="search"
          placeholder="搜索"
          aria-label="搜索"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
      </div>
      <div className={css.list}>
        {!wanted && (
          <Row isOn={atAll} onToggle={toggleAll} name={everyone}>
            <span className={css.everyone}>
              <GroupIcon size={24} />
            </span>
          </Row>
        )}
        {shown.map((member) => (
          <Row
            key={member.uid}
            isOn={chosen.includes(member)}
            onToggle={() => toggle(member)}
            name={member.name}
          >
            <VemoAvatar name={member.name} avatar={member.avatar} size={40} />
          </Row>
        ))}
      </div>
    </div>
  );
}

interface RowProps {
  name: string;
  isOn: boolean;
  onToggle: () => void;
  children: ReactNode;
}

function Row({ name, isOn, onToggle, children }: RowProps) {
  return (
    <button type="button" className={css.row} aria-pressed={isOn} onClick={onToggle}>
      <span className={isOn ? css.markOn : css.mark}>{isOn && <CheckIcon size={16} />}</span>
      {children}
      <span className={css.name}>{name}</span>
    </button>
  );
}

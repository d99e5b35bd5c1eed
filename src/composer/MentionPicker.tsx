import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { compareText, useStore } from '@/base';
import { nav } from '@/nav';
import { CheckIcon, GroupIcon, VemoAvatar } from '@/ui';
import type { ComposerHost } from './ComposerHost';
import type { MentionChoice } from './ComposerStore';
import css from './MentionPicker.module.css';
import { everyone } from './mentions';

const title = '选择提醒的人';

/** Lets the user choose whom to mention. Undefined when the user left without a choice. */
export function pickMentions(host: ComposerHost): Promise<MentionChoice | undefined> {
  return nav.show<MentionChoice>('sheet', (close) => <MentionPicker host={host} close={close} />, {
    label: title,
  });
}

interface MentionPickerProps {
  host: ComposerHost;
  close: (choice?: MentionChoice) => void;
}

function MentionPicker({ host, close }: MentionPickerProps) {
  // The list fills while it is open when the chat doesn't know its members yet.
  const members = useStore(host, ({ group }) => group.members);
  useEffect(() => {
    if (host.state.group.members.size === 0) void host.refreshGroup();
  }, [host]);
  const [query, setQuery] = useState('');
  const [atAll, setAtAll] = useState(false);
  /** In the order in which they were chosen. */
  const [chosen, setChosen] = useState<readonly number[]>([]);
  const candidates = useMemo(
    () =>
      [...members]
        .filter(([uid, { name }]) => uid !== host.myUid && name)
        .sort(([, a], [, b]) => compareText(a.name, b.name)),
    [members, host],
  );
  const wanted = query.trim().toLowerCase();
  const shown = candidates.filter(([, { name }]) => name.toLowerCase().includes(wanted));

  const toggleAll = () => {
    setAtAll(!atAll);
    setChosen([]);
  };
  const toggle = (uid: number) => {
    setAtAll(false);
    setChosen(chosen.includes(uid) ? chosen.filter((other) => other !== uid) : [...chosen, uid]);
  };
  const finish = () => close({ atAll, names: chosen.flatMap((uid) => members.get(uid)?.name ?? []) });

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
          onClick={finish}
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
        {shown.map(([uid, { name, avatar }]) => (
          <Row key={uid} isOn={chosen.includes(uid)} onToggle={() => toggle(uid)} name={name}>
            <VemoAvatar name={name} avatar={avatar} size={40} />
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

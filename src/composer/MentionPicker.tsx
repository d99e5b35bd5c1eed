/*
 * Shows a sheet with the members of a group and resolves to those the user ticks, or to a mention
 * of everyone. The sheet's close function carries the result: called with a choice it finishes,
 * called with nothing it means the user left. The member list comes live from the host, while the
 * query and the ticks are local to the open sheet. The two kinds of choice exclude each other, so
 * ticking one clears the other.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { useStore } from '@/base';
import { nav } from '@/nav';
import { groupByLetter, LetteredList, PersonRow } from '@/peopleList';
import { GroupIcon, SearchField, Tick } from '@/ui';
import type { ComposerHost, ComposerMember } from './ComposerHost';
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
  /**
   * Without an argument the promise of pickMentions gives undefined.
   */
  close: (choice?: MentionChoice) => void;
}

/**
 * An entry of the members map as it stands, so the filtered entries can be grouped without
 * converting them.
 */
type Candidate = readonly [uid: number, member: ComposerMember];
const uidOf = ([uid]: Candidate) => uid;
const nameOf = ([, { name }]: Candidate) => name;

function MentionPicker({ host, close }: MentionPickerProps) {
  // The list fills while it is open when the chat doesn't know its members yet.
  const members = useStore(host, ({ group }) => group.members);
  // Asks for the members only when none are known. The result isn't awaited, as the store
  // subscription above brings the list in.
  useEffect(() => {
    if (host.state.group.members.size === 0) void host.refreshGroup();
  }, [host]);
  const [query, setQuery] = useState('');
  const [atAll, setAtAll] = useState(false);
  /** In the order in which they were chosen. */
  const [chosen, setChosen] = useState<readonly number[]>([]);
  // An empty query matches every name, because each string includes the empty one. " Li " becomes
  // "li" and finds "Alice".
  const wanted = query.trim().toLowerCase();
  // Leaves out uids that aren't positive, the user, members who have left and those without a
  // name. Memoized so that ticking someone doesn't filter and group the whole list again.
  const sections = useMemo(
    () =>
      groupByLetter(
        [...members].filter(
          ([uid, { name, hasLeft }]) =>
            uid > 0 && uid !== host.myUid && !hasLeft && name !== '' && name.toLowerCase().includes(wanted),
        ),
        nameOf,
      ),
    [members, host, wanted],
  );

  const toggleAll = () => {
    // Clears the single ticks even when it switches the mention of everyone off; they are empty by
    // then anyway, since ticking a person resets atAll.
    setAtAll(!atAll);
    setChosen([]);
  };
  // Updates from the previous list rather than a captured one, which lets the callback stay the
  // same across repaints. With 3 and 5 chosen, tapping 3 gives [5], and tapping it again gives [5,
  // 3].
  const toggle = useCallback((uid: number) => {
    setAtAll(false);
    setChosen((chosen) =>
      chosen.includes(uid) ? chosen.filter((other) => other !== uid) : [...chosen, uid],
    );
  }, []);
  // Gets a new identity whenever the ticks change, so that the list can tell its rows need drawing
  // again.
  const render = useCallback(
    ([uid, { name, avatar }]: Candidate) => (
      <PersonRow
        name={name}
        avatar={avatar}
        before={<Tick isOn={chosen.includes(uid)} />}
        isChosen={chosen.includes(uid)}
        onTap={() => toggle(uid)}
      />
    ),
    [chosen, toggle],
  );
  const finish = () => {
    // Names are looked up now, not when ticked. A person no longer in the map gets an empty name
    // and is dropped in the next step.
    const people = chosen.map((uid) => ({ uid, name: members.get(uid)?.name ?? '' }));
    close({ atAll, members: people.filter(({ name }) => name !== '') });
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
          onClick={finish}
        >
          {chosen.length > 0 ? `完成(${chosen.length})` : '完成'}
        </button>
      </header>
      <SearchField className={css.search} hint="搜索" value={query} onChange={setQuery} />
      <LetteredList
        sections={sections}
        keyOf={uidOf}
        render={render}
        lineFromPx={102}
        query={wanted}
        opensAllLetters
        above={
          !wanted && (
            <PersonRow
              name={everyone}
              avatar=""
              before={<Tick isOn={atAll} />}
              leading={
                <span className={css.everyone}>
                  <GroupIcon size={24} />
                </span>
              }
              isChosen={atAll}
              onTap={toggleAll}
            />
          )
        }
      />
    </div>
  );
}

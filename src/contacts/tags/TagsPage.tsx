/*
 * Groups the friend list by tag and shows a row with a head count for each. The grouping is redone
 * when the store brings a new friends array, and a tap hands that tag's friends on to the members
 * page.
 */
import { useMemo } from 'react';
import { useStore } from '@/base';
import { nav } from '@/nav';
import { friendList } from '@/session';
import { ChevronRightIcon, EmptyNote, Page, TagIcon } from '@/ui';
import { NoFriends } from '../NoFriends';
import css from './TagsPage.module.css';
import { friendsByTag } from './tags';

/** The tags that the user gave to friends. */
export default function TagsPage() {
  const friends = useStore(friendList, (state) => state.friends);
  const tags = useMemo(() => friendsByTag(friends), [friends]);
  // Within the rows, friends means the people of one tag and hides the full list above, so both
  // the count and the opened page cover that tag alone.
  return (
    <Page title="标签">
      {tags.length === 0 && (
        <NoFriends>
          <EmptyNote>{'暂无标签\n可在好友资料中设置'}</EmptyNote>
        </NoFriends>
      )}
      {tags.map(([tag, friends]) => (
        <button
          key={tag}
          type="button"
          className={css.row}
          onClick={() => void nav.open('tag-members', { tag, friends })}
        >
          <span className={css.badge}>
            <TagIcon size={20} />
          </span>
          <span className={css.tag}>
            {tag}
            <small>{friends.length}人</small>
          </span>
          <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
        </button>
      ))}
    </Page>
  );
}

/*
 * Opens the member picker as a page and turns its one-element result into a plain id, or undefined
 * when it was closed without a choice.
 */
import type { JsonMap } from '@/base';
import { nav } from '@/nav';
import { GroupMemberPickPage } from './GroupMemberPickPage';

/** The id of the member that the user chose. */
export async function pickMember(
  members: readonly JsonMap[],
  hiddenIds: Iterable<number>,
): Promise<number | undefined> {
  // Built once outside the render function, so the page's memo isn't undone.
  const hidden = new Set(hiddenIds);
  const picked = await nav.show<readonly number[]>('page', () => (
    <GroupMemberPickPage title="选择成员" members={members} hiddenIds={hidden} />
  ));
  return picked?.[0];
}

import { ForwardContactsPickerPage, ForwardTarget, TargetPick } from '@/forward';
import { nav } from '@/nav';
import { groupList } from '@/session';
import type { MassSendTarget } from '../sending/MassSendRecord';
import { writableFriends } from './attachments';
import type { Audience } from './MassSendDraft';

const mostFriends = 500;

/** Lets the user choose who gets the messages. Nothing when they leave without. */
export function pickTargets(
  audience: Audience,
  chosen: readonly MassSendTarget[],
): Promise<MassSendTarget[] | undefined> {
  return audience === 'friends' ? pickFriends(chosen) : pickGroups(chosen);
}

async function pickFriends(chosen: readonly MassSendTarget[]): Promise<MassSendTarget[] | undefined> {
  const friends = writableFriends();
  const ids = await nav.open('contact-picker', {
    title: '选择好友',
    friends,
    maxSelect: mostFriends,
    showSelectAll: true,
    chosenIds: chosen.flatMap(({ peerUid }) => (friends.some(({ id }) => id === peerUid) ? peerUid! : [])),
  });
  return ids?.flatMap((peerUid) => {
    const friend = friends.find(({ id }) => id === peerUid);
    return friend ? { peerUid, name: friend.displayName } : [];
  });
}

async function pickGroups(chosen: readonly MassSendTarget[]): Promise<MassSendTarget[] | undefined> {
  const groups = groupList.state.groups
    .filter(({ groupId }) => groupId)
    .map(({ groupId, name, avatar, memberCount }) =>
      ForwardTarget.fromGroup({ groupId, title: name, avatar, memberCount }),
    );
  const catalog = new Map(groups.map((group) => [group.key, group]));
  const keys = groups
    .filter((group) => chosen.some(({ groupId }) => groupId === group.groupId))
    .map(({ key }) => key);
  const pick = new TargetPick(catalog, groups, { query: '', chosen: keys });
  const picked = await nav.show<readonly string[]>('page', () => (
    <ForwardContactsPickerPage pick={pick} title="选择群聊" />
  ));
  return picked?.flatMap((key) => {
    const group = catalog.get(key);
    return group ? { groupId: group.groupId, name: group.title } : [];
  });
}

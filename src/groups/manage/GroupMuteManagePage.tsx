/*
 * Lists a group's members other than the owner, each with a switch that mutes or unmutes them. The
 * rows are built from the group held in an OpenGroup store, so a switch shows what that store says
 * and keeps no value of its own. A tap goes through mute to the store's change, which is handed
 * the service call as its work.
 */
import { useState } from 'react';
import { usePageState, useStore } from '@/base';
import { LongList } from '@/peopleList';
import { type GroupInfo, imApi } from '@/service';
import { LoadState, Page, VemoJellySwitch } from '@/ui';
import { memberAvatar, memberName, memberUid } from '../members';
import { OpenGroup } from '../OpenGroup';
import { useGroupEnd } from '../useGroupEnd';
import { ManagedPerson, managedPersonHeight, managedPersonLine } from './ManagedPerson';

/** Who may not speak in a group. */
export function GroupMuteManagePage({ groupId, group: known }: { groupId: string; group?: GroupInfo }) {
  useGroupEnd(groupId);
  const open = usePageState(() => new OpenGroup(groupId, known));
  const { group, isLoading } = useStore(open, (state) => state);
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  // Admins stay in the list. A group that hasn't arrived yet gives an empty one.
  const members = (group?.members ?? []).filter(({ role }) => role !== 'owner');

  const mute = async (uid: number, isMuted: boolean) => {
    // A uid of zero or less is dropped here, so no request goes out for a member without a usable
    // id.
    if (uid > 0) await open.change(() => imApi.muteGroupMember(groupId, uid, isMuted));
  };
  const rows = members.map((member, at) => ({
    key: memberUid(member),
    heightPx: managedPersonHeight,
    lineFromPx: at < members.length - 1 ? managedPersonLine : undefined,
    render: () => (
      <ManagedPerson
        name={memberName(member)}
        avatar={memberAvatar(member)}
        note={member.role === 'admin' ? '管理员' : '成员'}
      >
        <VemoJellySwitch
          value={member.mute === true}
          aria-label={memberName(member)}
          onChanged={(isMuted) => mute(memberUid(member), isMuted)}
        />
      </ManagedPerson>
    ),
  }));
  return (
    <Page title="禁言" bodyRef={setScroller}>
      {!group && isLoading && <LoadState />}
      <LongList rows={rows} scroller={scroller} />
    </Page>
  );
}

/*
 * Shows who is barred from a group, and lets people be added or taken off. The PeopleList store
 * loads the rows and runs both kinds of change through list.change, while its isChanging flag
 * disables the buttons. Adding is a longer path: fetch the group, pick a member, confirm, then
 * send.
 */
import { usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { imApi } from '@/service';
import { AppBarButton, EmptyNote, NoRows, Page, showVemoConfirmDialog, VemoSettingsGroup } from '@/ui';
import { memberAvatar, memberUid, personName } from '../members';
import { pickMember } from '../pick/pickMember';
import { useGroupEnd } from '../useGroupEnd';
import { ManagedPerson } from './ManagedPerson';
import { PeopleList } from './PeopleList';
import css from './people.module.css';

/** Who may not come into a group. */
export function GroupBlacklistPage({ groupId }: { groupId: string }) {
  useGroupEnd(groupId);
  // The page tells two empty cases apart: an empty list means that nobody is barred, while people
  // being unset counts as a failure and offers a retry.
  const list = usePageState(() => new PeopleList(() => imApi.groupBlacklist(groupId)));
  const { people, isLoading, isChanging } = useStore(list, (state) => state);

  // The whole dialogue runs inside list.change. Each early undefined means that the user stopped
  // and no request was sent.
  const add = async () => {
    // Taken before the request, so that a slow answer does not open the picker over a page the
    // user has since moved to.
    const isStillWanted = nav.watchTop();
    // This page receives only the id, so the members to choose from have to be fetched.
    const group = await imApi.groupInfo(groupId);
    if (!isStillWanted()) return undefined;
    const candidates = group.members.filter(({ role }) => role !== 'owner');
    // The owner and the people already barred are handed over by id next to the candidates.
    const uid = await pickMember(candidates, [group.ownerId, ...(people ?? []).map(memberUid)]);
    if (!uid) return undefined;
    const isSure = await showVemoConfirmDialog({
      title: '加入黑名单',
      message: '拉黑后该成员将被移出群聊，且无法再次被邀请进群。',
      confirmLabel: '确定',
      confirmColor: 'var(--vemo-badge)',
    });
    return isSure ? imApi.groupBlacklistAdd(groupId, uid) : undefined;
  };

  return (
    <Page
      title="群黑名单"
      actions={
        <AppBarButton className={css.add} disabled={isChanging} onClick={() => void list.change(add)}>
          添加
        </AppBarButton>
      }
    >
      {!people?.length && (
        <NoRows isLoading={isLoading} hasFailed={!people} retry={list.reload}>
          <EmptyNote>暂无黑名单成员</EmptyNote>
        </NoRows>
      )}
      <VemoSettingsGroup>
        {people?.map((person) => {
          // A row without a real id is still shown, but its button stays disabled because there is
          // nobody to name in the request.
          const uid = memberUid(person);
          return (
            <ManagedPerson
              key={uid}
              name={personName(person.user, person.user_id)}
              avatar={memberAvatar(person)}
            >
              <button
                type="button"
                disabled={uid < 1 || isChanging}
                onClick={() => void list.change(() => imApi.groupBlacklistRemove(groupId, uid))}
              >
                移除
              </button>
            </ManagedPerson>
          );
        })}
      </VemoSettingsGroup>
    </Page>
  );
}

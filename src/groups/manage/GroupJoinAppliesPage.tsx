/*
 * Lists the requests to join a group, both waiting and answered, and lets the waiting ones be
 * accepted or rejected. The rows come from a PeopleList store, and an answer goes back through
 * list.change, which gives the buttons their isChanging state. Each row's note joins how the
 * person came to ask with what became of it.
 */
import { intOf, type JsonMap, textOf, usePageState, useStore } from '@/base';
import type { ParamsOf } from '@/nav';
import { imApi } from '@/service';
import { EmptyNote, NoRows, Page, VemoSettingsGroup } from '@/ui';
import { memberAvatar, memberUid, personName } from '../members';
import { useGroupEnd } from '../useGroupEnd';
import { ManagedPerson } from './ManagedPerson';
import { PeopleList } from './PeopleList';
import css from './people.module.css';

/**
 * A status that is not listed here falls to 已拒绝 in the note below, so a new kind of status needs
 * its own entry or it reads as refused.
 */
const statusTexts: Record<string, string> = { pending: '待处理', accepted: '已通过' };

/** Who waits to be let into a group, and who did; see the route. */
export default function GroupJoinAppliesPage({ groupId }: ParamsOf<'group-join-applies'>) {
  useGroupEnd(groupId);
  const list = usePageState(() => new PeopleList(() => imApi.groupJoinApplies(groupId)));
  const { people, isLoading, isChanging } = useStore(list, (state) => state);
  const answer = (apply: JsonMap, action: 'accept' | 'reject') => {
    // Requests are answered by their own id, not by the person's. Without one, nothing is sent.
    const id = textOf(apply.id);
    if (id) void list.change(() => imApi.handleGroupJoinApply(groupId, id, action));
  };
  return (
    <Page title="进群确认记录">
      {!people?.length && (
        <NoRows isLoading={isLoading} hasFailed={!people} retry={list.reload}>
          <EmptyNote>暂无进群确认记录</EmptyNote>
        </NoRows>
      )}
      <VemoSettingsGroup>
        {people?.map((apply, at) => {
          // A missing status counts as pending, so such a row also gets the two buttons.
          const status = textOf(apply.status, 'pending');
          // Whoever scans the group's code asks for themselves.
          const isOwnWish = memberUid(apply) > 0 && memberUid(apply) === intOf(apply.from_uid);
          // If the person's id and from_uid are both 5, the note says 申请加入; if from_uid is 8, it
          // names that user as the inviter. The test for an id above 0 keeps two absent ids from
          // passing as a match.
          const way = isOwnWish ? '申请加入' : `由 ${personName(apply.from_user, apply.from_uid)} 邀请`;
          return (
            <ManagedPerson
              key={textOf(apply.id) || at}
              name={personName(apply.user, apply.user_id)}
              avatar={memberAvatar(apply)}
              note={`${way} · ${statusTexts[status] ?? '已拒绝'}`}
            >
              {status === 'pending' && (
                <>
                  <button
                    type="button"
                    className={css.quiet}
                    disabled={isChanging}
                    onClick={() => answer(apply, 'reject')}
                  >
                    拒绝
                  </button>
                  <button type="button" disabled={isChanging} onClick={() => answer(apply, 'accept')}>
                    同意
                  </button>
                </>
              )}
            </ManagedPerson>
          );
        })}
      </VemoSettingsGroup>
    </Page>
  );
}

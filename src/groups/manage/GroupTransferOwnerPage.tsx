/*
 * Lets the user pick a member, asks for confirmation and then has the service make that member the
 * owner. A pick runs through pick to transfer, which covers the page with a spinner only after the
 * user has agreed. On success the home data is refreshed before the page closes with true; on an
 * error the page stays open for another try.
 */
import { useCallback, useMemo, useState } from 'react';
import { errorText, longToastMs, systemClock, usePageState, useStore } from '@/base';
import { usePage } from '@/nav';
import { type GroupInfo, imApi } from '@/service';
import { OnceOnly, sessionController } from '@/session';
import { LoadState, Page, Spinner, showVemoConfirmDialog, VemoToast } from '@/ui';
import { memberName, memberUid } from '../members';
import { OpenGroup } from '../OpenGroup';
import { GroupMemberPickPage } from '../pick/GroupMemberPickPage';
import { useGroupEnd } from '../useGroupEnd';
import css from './GroupTransferOwnerPage.module.css';

/**
 * Kept outside the component, so that it outlives a single opening of the page and is shared by
 * all of them.
 */
const transfers = new OnceOnly(systemClock);

/** Hands a group over to another member. Gives true once that is done. */
export function GroupTransferOwnerPage({ groupId, group: known }: { groupId: string; group?: GroupInfo }) {
  useGroupEnd(groupId);
  const page = usePage<boolean>();
  const open = usePageState(() => new OpenGroup(groupId, known));
  const { group, isLoading } = useStore(open, (state) => state);
  const [isBusy, setBusy] = useState(false);
  // The user's own uid is read once per mount, and the picker gets the same Set on each render.
  const hiddenIds = useMemo(() => new Set([sessionController.myUid]), []);
  const members = group?.members;

  const transfer = useCallback(
    async (uid: number) => {
      const member = members?.find((candidate) => memberUid(candidate) === uid);
      const isSure = await showVemoConfirmDialog({
        title: '转让群主',
        message: `确定将群主转让给「${member ? memberName(member) : '该成员'}」？转让后你将变为普通成员。`,
        confirmLabel: '确定转让',
        confirmColor: 'var(--vemo-brand)',
      });
      if (!isSure) return;
      setBusy(true);
      try {
        // The first function does the transfer; the second asks the service whether this uid
        // already owns the group.
        await transfers.make(
          () => imApi.transferGroupOwner(groupId, uid),
          async () => (await imApi.groupInfo(groupId)).ownerId === uid,
        );
        await sessionController.refreshHome();
        VemoToast.show('群主已转让', longToastMs);
        page.close(true);
      } catch (error) {
        VemoToast.show(errorText(error), longToastMs);
      }
      setBusy(false);
    },
    [members, groupId, page],
  );
  // An empty pick or a uid of 0 does nothing.
  const pick = useCallback(([uid]: readonly number[]) => void (uid && transfer(uid)), [transfer]);

  if (!members?.length && isLoading)
    return (
      <Page>
        <LoadState />
      </Page>
    );
  return (
    <div className={css.page}>
      <GroupMemberPickPage title="选择新群主" members={members ?? []} hiddenIds={hiddenIds} onPicked={pick} />
      {isBusy && (
        <div className={css.busy}>
          <Spinner />
        </div>
      )}
    </div>
  );
}

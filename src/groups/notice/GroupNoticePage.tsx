/*
 * Shows the notice handed over by the route and, when the check-in is on, a button to check in and
 * a way to the records. Those who may edit can open the editor, which gets a freshly fetched group
 * where possible. Since the text shown comes from the route's parameters, a saved edit closes this
 * page too and passes true to its opener.
 */
import { useRef, useState } from 'react';
import { errorText, longToastMs } from '@/base';
import { nav, type ParamsOf, usePage } from '@/nav';
import { GroupInfo, imApi } from '@/service';
import { AppBarButton, Button, Page, TimeFmt, VemoToast } from '@/ui';
import { useGroupEnd } from '../useGroupEnd';
import { GroupCheckinRecordsPage } from './GroupCheckinRecordsPage';
import { GroupNoticeEditPage } from './GroupNoticeEditPage';
import css from './GroupNoticePage.module.css';

/** The notice of a group, with the check-in below it; see the route. */
export default function GroupNoticePage(params: ParamsOf<'group-notice'>) {
  const { groupId, title, notice, updatedAt, canEdit, checkinEnabled } = params;
  const page = usePage<boolean>();
  useGroupEnd(groupId);
  const edit = async () => {
    // Has to be taken before the request, so that the editor doesn't open if the answer comes when
    // it is no longer wanted.
    const isStillWanted = nav.watchTop();
    // If the lookup fails, the editor opens with what the route knew. The prompt's settings aren't
    // among those values, so they are left to GroupInfo's defaults.
    const group = await imApi
      .groupInfo(groupId)
      .catch(() => new GroupInfo({ groupId, notice, checkinEnabled }));
    if (!isStillWanted()) return;
    const isSaved = await nav.show<boolean>('page', () => (
      <GroupNoticeEditPage groupId={groupId} groupName={title} group={group} />
    ));
    if (isSaved) page.close(true);
  };
  return (
    <Page
      title="群公告"
      background="var(--vemo-cell-bg)"
      actions={canEdit && groupId && <AppBarButton onClick={() => void edit()}>编辑</AppBarButton>}
    >
      {notice.trim() ? (
        <div className={css.notice}>
          <div className={css.about}>
            <p>{title}</p>
            {updatedAt && <p>{TimeFmt.full(updatedAt)}</p>}
          </div>
          <p className={css.text}>{notice}</p>
          {checkinEnabled && groupId && <Checkin {...params} />}
        </div>
      ) : (
        <p className={css.middle}>暂无群公告</p>
      )}
    </Page>
  );
}

/**
 * The parameter gives only the first value of isChecked; after that a successful call sets it.
 * onCheckedIn lets the opener know.
 */
function Checkin({ groupId, title, checkinChecked, onCheckedIn }: ParamsOf<'group-notice'>) {
  const [isChecked, setChecked] = useState(checkinChecked);
  const [isBusy, setBusy] = useState(false);
  // Doubles as a sign of life: React sets it to null when the button is unmounted, and a reply
  // after that shows no toast.
  const button = useRef<HTMLButtonElement>(null);
  const checkIn = async () => {
    setBusy(true);
    try {
      const reply = await imApi.groupCheckin(groupId);
      if (!button.current) return;
      // A reply of "already" counts as checked in as well. It changes the toast, not the state or
      // the call to onCheckedIn.
      setChecked(true);
      VemoToast.show(reply.already === true ? '本场次已签到' : '签到成功', longToastMs);
      onCheckedIn();
    } catch (error) {
      if (button.current) VemoToast.show(errorText(error), longToastMs);
    }
    // After a failure this makes the button usable again. After a success isChecked keeps it
    // disabled.
    setBusy(false);
  };
  const openRecords = () =>
    nav.show('page', () => <GroupCheckinRecordsPage groupId={groupId} groupName={title} />);
  return (
    <div className={css.checkin}>
      <Button ref={button} disabled={isBusy || isChecked} onClick={() => void checkIn()}>
        {isBusy ? '签到中…' : isChecked ? '已签到' : '点击签到'}
      </Button>
      <button type="button" className={css.records} onClick={() => void openRecords()}>
        查看签到记录
      </button>
    </div>
  );
}

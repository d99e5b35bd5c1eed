import { cutText, type JsonMap, textOf } from '@/base';
import { longestNotice } from '@/service';

/** What a new group notice changes in the group's row; none when the group has no notice. */
export function groupNoticeChange(group: JsonMap, nowMs: number) {
  const notice = cutText(textOf(group.notice), longestNotice);
  if (!notice.trim()) return undefined;
  const line = `[群公告]${notice}`;
  return {
    groupNotice: notice,
    groupNoticeUpdatedAt: textOf(group.notice_updated_at, new Date(nowMs).toISOString()),
    noticeReadAt: '',
    groupCheckinEnabled: group.checkin_enabled === true,
    groupCheckinSessionId: textOf(group.checkin_session_id),
    preview: line.length <= 40 ? line : `[群公告]${cutText(notice, 36)}…`,
  };
}

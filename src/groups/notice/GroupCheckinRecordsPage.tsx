/*
 * Loads the check-in records of a group when the page opens and again on refresh, then shows a
 * summary above a windowed list. Each load first clears the records and the error, and the loading
 * state is derived from both being absent. Replies are dropped once the page has gone. The page
 * also closes itself through useGroupEnd when the user's membership ends.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { errorText, firstOf, intOf, type JsonMap, lineOf, textOf } from '@/base';
import { LongList } from '@/peopleList';
import { imApi } from '@/service';
import { AppBarButton, LoadState, Page, RefreshIcon, TimeFmt, VemoAvatar } from '@/ui';
import { useGroupEnd } from '../useGroupEnd';
import css from './GroupCheckinRecordsPage.module.css';

type Records = Awaited<ReturnType<typeof imApi.groupCheckinRecords>>;

/** Who has checked in to the running session of a group. */
export function GroupCheckinRecordsPage({ groupId, groupName }: { groupId: string; groupName: string }) {
  useGroupEnd(groupId);
  const [records, setRecords] = useState<Records>();
  const [error, setError] = useState('');
  // Follows from the two states, so clearing both in load is enough to show the loader and disable
  // the refresh button until a reply or an error arrives.
  const isLoading = !records && !error;
  const isShown = useRef(true);
  const load = useCallback(async () => {
    setRecords(undefined);
    setError('');
    try {
      const reply = await imApi.groupCheckinRecords(groupId);
      if (isShown.current) setRecords(reply);
    } catch (failure) {
      if (isShown.current) setError(errorText(failure));
    }
  }, [groupId]);
  // Sets the flag again on each run, because the cleanup of an earlier run leaves it false and
  // every reply would then be ignored.
  useEffect(() => {
    isShown.current = true;
    void load();
    return () => {
      isShown.current = false;
    };
  }, [load]);
  // Kept in state rather than in a ref, so that the page renders again and hands LongList the
  // element once it is mounted.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  return (
    <Page
      title="签到记录"
      bodyRef={setScroller}
      actions={
        <AppBarButton aria-label="刷新" disabled={isLoading} onClick={() => void load()}>
          <RefreshIcon size={22} />
        </AppBarButton>
      }
    >
      {isLoading && <LoadState />}
      {error && <p className={css.error}>{error}</p>}
      {records && <Summary records={records} groupName={groupName} />}
      {records?.lists.length === 0 && <p className={css.middle}>暂无签到记录</p>}
      {records && (
        <LongList
          scroller={scroller}
          rows={records.lists.map((record, at) => ({
            key: at,
            heightPx: 60,
            lineFromPx: at < records.lists.length - 1 ? 68 : undefined,
            // The last row gets no line start: with 3 records, rows 0 and 1 have 68 and row 2 has
            // undefined.
            render: () => <Record record={record} />,
          }))}
        />
      )}
    </Page>
  );
}

function Summary({ records, groupName }: { records: Records; groupName: string }) {
  const count = intOf(records.total, records.lists.length);
  const startedAt = TimeFmt.full(textOf(records.checkin_started_at));
  return (
    <div className={css.summary}>
      <h2>{groupName}</h2>
      <p>
        {records.checkin_enabled === true
          ? `当前场次已签到 ${count} 人`
          : `当前未开启开课签到（历史 ${count} 人）`}
      </p>
      {startedAt && <p>开始时间 {startedAt}</p>}
    </div>
  );
}

function Record({ record }: { record: JsonMap }) {
  // When no name comes out, the avatar falls back to "?" while the text beside it stays empty.
  const name = lineOf(firstOf(record, 'nickname', 'user_id'));
  return (
    <div className={css.record}>
      <VemoAvatar name={name || '?'} avatar={textOf(record.avatar)} size={40} round />
      <span>{name}</span>
      <time>{TimeFmt.full(textOf(record.checked_at))}</time>
    </div>
  );
}

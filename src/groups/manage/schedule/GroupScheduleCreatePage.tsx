/*
 * Shows the form for a new scheduled task and opens the sheets and the picker that fill it in. All
 * values live in a NewTask, which also checks and sends them; the page only reads its state and
 * calls its setters. Each choose function waits for an answer and changes the task only if there
 * is one, so closing a sheet without a choice keeps the old value. NewTask calls close once the
 * service has accepted the task, which gives true to whoever opened the page.
 */
import { useState } from 'react';
import { type JsonMap, longToastMs, systemClock, textOf, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { LongList, PersonRow, personLineFrom, personRowHeight } from '@/peopleList';
import { type GroupInfo, imApi } from '@/service';
import {
  Button,
  LimitedField,
  Page,
  Sheet,
  SheetChoice,
  useLeaveQuestion,
  VemoMaterialDateTimePicker,
  VemoSettingsGroup,
  VemoToast,
} from '@/ui';
import { memberAvatar, memberName, memberUid } from '../../members';
import { NavRow } from '../../rows';
import { fullTime } from '../../times';
import { ensureVip } from '../ensureVip';
import css from './GroupScheduleCreatePage.module.css';
import { NewTask } from './NewTask';
import { isForMember, type TaskType, taskTypes } from './tasks';

const yearMs = 365 * 24 * 3600_000;
const labels = new Map<string, string>(taskTypes);

/** Has the service do something in a group later. Gives true once that is arranged. */
export function GroupScheduleCreatePage({ groupId, group }: { groupId: string; group?: GroupInfo }) {
  const page = usePage<boolean>();
  // The lock on muting everyone is read from the group given at this point; without a group it
  // counts as not locked.
  const task = usePageState(
    () =>
      new NewTask(groupId, {
        clock: systemClock,
        api: imApi,
        isMuteAllLocked: group?.isLocked('mute_all') === true,
        ensureVip,
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        close: () => page.close(true),
      }),
  );
  const { type, content, executeAtMs, target, isSubmitting } = useStore(task, (state) => state);
  // Only written text counts here. A chosen type, time or member alone doesn't make the condition
  // true.
  useLeaveQuestion(content.trim() !== '');

  const chooseType = async () => {
    const chosen = await askForType();
    if (chosen) task.setType(chosen);
  };
  const chooseTime = async () => {
    // One reading of the clock serves all three dates, so the initial date can't fall before the
    // first one. The picker allows the present moment, but setTime still refuses anything less
    // than a minute ahead.
    const now = Date.now();
    const chosen = await VemoMaterialDateTimePicker.pick({
      firstDate: new Date(now),
      // The form may have been open for longer than its time lay ahead.
      initialDate: new Date(Math.max(now, executeAtMs)),
      lastDate: new Date(now + yearMs),
    });
    if (chosen) task.setTime(chosen);
  };
  const chooseMember = async () => {
    // Taken before the request below, because the user may have moved on by the time it answers;
    // the sheet must not open over another page.
    const isStillWanted = nav.watchTop();
    const members = othersIn(group);
    // The service is asked only if the group that was passed in has no one to offer. A failed
    // request counts as no group, so it ends in the same toast as an empty list.
    const candidates =
      members.length > 0 ? members : othersIn(await imApi.groupInfo(groupId).catch(() => undefined));
    if (!isStillWanted()) return;
    if (candidates.length === 0) return VemoToast.show('暂无可选成员', longToastMs);
    const chosen = await askForMember(candidates);
    if (chosen) task.setTarget(chosen);
  };

  return (
    <Page title="新建定时任务">
      <fieldset className={css.rows} disabled={isSubmitting}>
        <VemoSettingsGroup>
          <NavRow title="任务类型" value={labels.get(type)} onTap={() => void chooseType()} />
          <NavRow
            title="执行时间"
            value={fullTime(new Date(executeAtMs))}
            isWhole
            onTap={() => void chooseTime()}
          />
          {isForMember(type) && (
            <NavRow
              title="目标成员"
              value={target ? memberName(target) : '请选择'}
              valueColor={target ? undefined : 'var(--vemo-link-color)'}
              onTap={() => void chooseMember()}
            />
          )}
        </VemoSettingsGroup>
        {type === 'send_message' && (
          <LimitedField
            isMultiline
            className={css.content}
            aria-label="消息内容"
            placeholder="输入定时发送的消息内容…"
            value={content}
            max={5000}
            onChange={task.setContent}
          />
        )}
      </fieldset>
      <p className={css.note}>到达设定时间后系统将自动执行。仅群主可创建与管理定时任务。</p>
      <div className={css.create}>
        <Button isBusy={isSubmitting} onClick={() => void task.submit()}>
          创建
        </Button>
      </div>
    </Page>
  );
}

/**
 * A member without a role is kept, as only the exact role "owner" is left out.
 */
function othersIn(group: GroupInfo | undefined): JsonMap[] {
  return (group?.members ?? []).filter(({ role }) => textOf(role) !== 'owner');
}

function askForType(): Promise<TaskType | undefined> {
  return nav.show<TaskType>(
    'sheet',
    (close) => (
      <Sheet>
        {taskTypes.map(([type, label]) => (
          <SheetChoice key={type} onClick={() => close(type)}>
            {label}
          </SheetChoice>
        ))}
      </Sheet>
    ),
    { label: '任务类型' },
  );
}

/**
 * The sheet's close is handed down as onPick, so the tapped member itself becomes the result of
 * the promise.
 */
function askForMember(members: readonly JsonMap[]): Promise<JsonMap | undefined> {
  const title = '选择成员';
  return nav.show<JsonMap>(
    'sheet',
    (close) => (
      <Sheet title={title}>
        <Members members={members} onPick={close} />
      </Sheet>
    ),
    { label: title },
  );
}

function Members({ members, onPick }: { members: readonly JsonMap[]; onPick: (member: JsonMap) => void }) {
  // The element exists only after the first render. Holding it in state brings a second render, in
  // which LongList gets its scroller.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  // The last row has no line below it: of three members, rows 0 and 1 get one and row 2 doesn't.
  const rows = members.map((member, at) => ({
    key: memberUid(member),
    heightPx: personRowHeight,
    lineFromPx: at < members.length - 1 ? personLineFrom : undefined,
    render: () => (
      <PersonRow
        name={memberName(member)}
        avatar={textOf(member.avatar).trim() || memberAvatar(member)}
        onTap={() => onPick(member)}
      />
    ),
  }));
  return (
    <div ref={setScroller} className={css.members}>
      <LongList rows={rows} scroller={scroller} />
    </div>
  );
}

/*
 * Shows a group's scheduled tasks, with a way to add one and to cancel those still pending.
 * GroupTasks holds the list and fetches it whole; after a task is made or cancelled the page loads
 * it again instead of editing it in place. The first load shows a loading view, and a list without
 * tasks shows either the empty note or the failure with a retry.
 */
import { errorText, type JsonMap, longToastMs, textOf, usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { type GroupInfo, imApi } from '@/service';
import {
  AppBarButton,
  ClockIcon,
  EmptyNote,
  LiveTime,
  LoadingState,
  LoadState,
  NoRows,
  Page,
  showVemoConfirmDialog,
  VemoPullRefresh,
  VemoToast,
} from '@/ui';
import { useGroupEnd } from '../../useGroupEnd';
import { GroupScheduleCreatePage } from './GroupScheduleCreatePage';
import css from './GroupSchedulePage.module.css';
import { statusLook, taskSummary, taskTime } from './tasks';

class GroupTasks extends LoadingState<{
  tasks: readonly JsonMap[];
  isLoading: boolean;
  hasFailed: boolean;
}> {
  constructor(private readonly groupId: string) {
    super({ tasks: [], isLoading: true, hasFailed: false });
  }

  /**
   * An arrow function, because the page takes load off the object and passes it on as a plain
   * callback; a method would lose its this. Only tasks is given to loadWith here.
   */
  load = (): Promise<boolean> =>
    this.loadWith(async () => ({ tasks: await imApi.groupScheduleList(this.groupId) }));
}

/** What the service will do in a group, and what it has done. */
export function GroupSchedulePage({ groupId, group }: { groupId: string; group?: GroupInfo }) {
  useGroupEnd(groupId);
  const list = usePageState(() => new GroupTasks(groupId));
  const { tasks, isLoading, hasFailed } = useStore(list, (state) => state);
  const { load } = list;

  const create = async () => {
    const isMade = await nav.show<boolean>('page', () => (
      <GroupScheduleCreatePage groupId={groupId} group={group} />
    ));
    // Leaving the form without creating anything brings no reload.
    if (isMade) await load();
  };
  const cancel = async (task: JsonMap) => {
    const isSure = await showVemoConfirmDialog({
      title: '取消定时任务',
      message: `确认取消「${taskSummary(task)}」？`,
      confirmLabel: '取消任务',
      cancelLabel: '保留',
    });
    if (!isSure) return;
    try {
      await imApi.groupScheduleCancel(textOf(task.task_id));
    } catch (error) {
      // Returns before the reload, so a refused cancel leaves the list as it was and shows the
      // service's error alone.
      return VemoToast.show(errorText(error), longToastMs);
    }
    // The result of load isn't looked at: the toast after it is about the cancel, which has
    // already gone through.
    await load();
    VemoToast.show('已取消', longToastMs);
  };

  return (
    <Page title="定时任务" actions={<AppBarButton onClick={() => void create()}>新建</AppBarButton>}>
      {isLoading ? (
        <LoadState />
      ) : (
        <VemoPullRefresh onRefresh={load}>
          <div className={css.list}>
            {tasks.length === 0 && (
              <NoRows isLoading={false} hasFailed={hasFailed} retry={() => void load()}>
                <EmptyNote>{'暂无定时任务\n点击右上角「新建」添加'}</EmptyNote>
              </NoRows>
            )}
            {tasks.map((task, at) => (
              <Task key={textOf(task.task_id) || at} task={task} onCancel={() => void cancel(task)} />
            ))}
          </div>
        </VemoPullRefresh>
      )}
    </Page>
  );
}

function Task({ task, onCancel }: { task: JsonMap; onCancel: () => void }) {
  const status = textOf(task.status);
  // A status without a look of its own is shown as its raw text. The cancel button depends on the
  // raw status "pending", and the error text needs both the status "failed" and a message that
  // isn't empty.
  const [text, color] = statusLook(status);
  const error = textOf(task.error_message);
  return (
    <article className={css.task}>
      <div className={css.head}>
        <b>{textOf(task.task_label)}</b>
        <span style={{ color }}>{text}</span>
      </div>
      <p className={css.summary}>{taskSummary(task)}</p>
      <div className={css.foot}>
        <ClockIcon size={15} />
        <LiveTime text={textOf(task.execute_at)} say={taskTime} />
        {status === 'pending' && (
          <button type="button" onClick={onCancel}>
            取消
          </button>
        )}
      </div>
      {status === 'failed' && error && <p className={css.error}>{error}</p>}
    </article>
  );
}

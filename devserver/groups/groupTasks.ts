/*
 * Stores what a group's owner wants done at a later time and carries it out on the service's tick.
 * A task starts as pending and ends as done, failed or cancelled; nothing here makes it pending
 * again. Creating one checks the owner, the time and the target, and running it checks the owner,
 * locks and target once more, because the group may have changed in between. The work itself is
 * left to the same functions that immediate messages, mutes and settings use.
 */
import { deliver, storeMessage } from '../chats/messages';
import { nameOf } from '../friends/people';
import { intIn, textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { findGroup, findGroupMember, groupIn } from './group';
import { muteMember } from './groupMembers';
import { changeManage, checkLocks, checkMembership } from './groups';

/** Times that no calendar has may be stored; they read as the last one that it has. */
const tasks = 'SELECT *, min(execute_at, 8640000000000000) AS execute_at FROM group_tasks';

/**
 * A row of group_tasks, with one shape for all types: target_uid is 0 where no member is meant,
 * and error_message is filled when a task fails.
 */
interface Task {
  id: number;
  group_id: string;
  uid: number;
  task_type: string;
  /** Epoch milliseconds. */
  execute_at: number;
  content: string;
  target_uid: number;
  status: string;
  error_message: string;
}

/**
 * The keys double as the list of accepted task types, so a new type needs an entry here as well as
 * a branch in run.
 */
const labels: Record<string, string> = {
  send_message: '定时发消息',
  mute_all_on: '定时全体禁言',
  mute_all_off: '定时全体开言',
  mute_member_on: '定时禁言成员',
  mute_member_off: '定时解除禁言',
};

/** A year, as clients offer it, and a day for clocks that differ. */
const furthestMs = 366 * 24 * 3600_000;

/** What a group's owner has the service do later. */
export const groupTasks: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS group_tasks (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      group_id TEXT NOT NULL REFERENCES groups(id) ON DELETE CASCADE,
      uid INTEGER NOT NULL,
      task_type TEXT NOT NULL,
      execute_at INTEGER NOT NULL,
      content TEXT NOT NULL,
      target_uid INTEGER NOT NULL,
      status TEXT NOT NULL DEFAULT 'pending',
      error_message TEXT NOT NULL DEFAULT ''
    );
    CREATE INDEX IF NOT EXISTS group_tasks_due ON group_tasks(status, execute_at);`,
  operations: {
    'GET /api/im/group/schedule/list': ({ service, uid, input }) => {
      const { group } = groupIn(service, uid, input, ['owner']);
      return rows<Task>(service.db, `${tasks} WHERE group_id = ? ORDER BY id DESC`, [group.id]).map((task) =>
        taskJson(service, task),
      );
    },
    'POST /api/im/group/schedule/create': create,
    'POST /api/im/group/schedule/cancel': ({ service, uid, input }) => {
      // The client sends just the task's id, so the row is read first and its group_id then
      // decides whose ownership groupIn checks.
      const task = row<Task>(service.db, `${tasks} WHERE id = ?`, [textIn(input, 'task_id')]);
      if (!task) throw new Refusal('任务不存在', 404);
      groupIn(service, uid, { group_id: task.group_id }, ['owner']);
      // A task that is done, failed or already cancelled keeps its status.
      if (task.status !== 'pending') throw new Refusal('该任务已无法取消');
      service.db.run("UPDATE group_tasks SET status = 'cancelled' WHERE id = ?", [task.id]);
      // The row was read before the update, so the new status is laid over it instead of reading
      // it again.
      return taskJson(service, { ...task, status: 'cancelled' });
    },
  },
  tick: runDueTasks,
};

function taskJson(service: Service, task: Task): JsonMap {
  const { id, task_type, status, execute_at, content, target_uid, error_message } = task;
  return {
    task_id: String(id),
    task_type,
    task_label: labels[task_type],
    status,
    execute_at,
    content,
    target_user_id: target_uid,
    target_nickname: target_uid ? nameOf(service, target_uid) : '',
    error_message,
  };
}

function create({ service, uid, input }: Call): JsonMap {
  const { group } = groupIn(service, uid, input, ['owner']);
  const type = textIn(input, 'task_type');
  // Clients send seconds and the table holds milliseconds: 1700000000 becomes 1700000000000.
  const executeAt = intIn(input, 'execute_at') * 1000;
  const content = textIn(input, 'content', 5000).trim();
  const isForMember = type.startsWith('mute_member');
  const target = isForMember ? intIn(input, 'target_user_id') : 0;
  // An own-property test, so names that each object inherits, such as 'constructor', don't pass as
  // types.
  if (!Object.hasOwn(labels, type)) throw new Refusal('参数错误');
  if (executeAt <= service.now()) throw new Refusal('执行时间须至少 1 分钟后');
  if (executeAt > service.now() + furthestMs) throw new Refusal('执行时间须在一年以内');
  if (type === 'send_message' && !content) throw new Refusal('请输入要发送的内容');
  // Applies to switching the mute on and off alike, while the membership check below concerns
  // switching it on alone.
  if (isForAll(type)) checkLocks(group, ['mute_all']);
  if (type === 'mute_all_on') checkMembership(service, uid, { mute_all: true });
  if (isForMember) checkTarget(service, group.id, target);
  const values = [group.id, uid, type, executeAt, content, target];
  // Used twice: to find an equal task before the insert, and to read the stored row with its id
  // after it. Only pending tasks match, so one that was cancelled can be created afresh.
  const findTask = () =>
    row<Task>(
      service.db,
      `SELECT * FROM group_tasks WHERE group_id = ? AND uid = ? AND task_type = ? AND execute_at = ? AND content = ?
       AND target_uid = ? AND status = 'pending'`,
      values,
    );
  // Whoever asks again for the very same has not heard the first answer.
  if (!findTask()) {
    service.db.run(
      'INSERT INTO group_tasks (group_id, uid, task_type, execute_at, content, target_uid) VALUES (?, ?, ?, ?, ?, ?)',
      values,
    );
  }
  return taskJson(service, findTask()!);
}

/**
 * Matches mute_all_on and mute_all_off but not the mute_member types.
 */
const isForAll = (type: string) => type.startsWith('mute_all');

/**
 * The target must be in the group and not its owner; admins can be chosen.
 */
function checkTarget(service: Service, groupId: string, uid: number): void {
  const member = findGroupMember(service, groupId, uid);
  if (!member || member.role === 'owner') throw new Refusal('请选择成员');
}

/** Carries out what has become due. */
function runDueTasks(service: Service): void {
  // Tasks that came due while the service wasn't running are picked up too. Earliest first matters
  // then: a mute at 9:00 and its end at 10:00 must run in that order to leave the group unmuted.
  const due = rows<Task>(
    service.db,
    "SELECT * FROM group_tasks WHERE status = 'pending' AND execute_at <= ? ORDER BY execute_at",
    [service.now()],
  );
  for (const task of due) {
    let error = '';
    // Each task fails on its own, so one that throws doesn't hold up those after it.
    try {
      run(service, task);
    } catch (failure) {
      // A refusal is an expected outcome whose text the owner can read in the list. Anything else
      // is logged in full, and the task keeps a general message.
      if (!(failure instanceof Refusal)) console.error(`Task ${task.id} failed:`, failure);
      error = failure instanceof Refusal ? failure.message : '执行失败';
    }
    // Success or failure, the task leaves pending here, so the next tick doesn't run it again.
    service.db.run('UPDATE group_tasks SET status = ?, error_message = ? WHERE id = ?', [
      error ? 'failed' : 'done',
      error,
      task.id,
    ]);
  }
}

function run(service: Service, task: Task): void {
  const { group_id, uid, task_type, content, target_uid } = task;
  // Ownership may have been transferred since the task was created, and a former owner's tasks
  // must not act on the group.
  if (findGroupMember(service, group_id, uid)?.role !== 'owner') throw new Refusal('创建者已不是群主');
  if (task_type === 'send_message') {
    const message = { text: content, at_all: false, at_uids: [] };
    deliver(
      service,
      storeMessage(service, {
        conversationId: `g_${group_id}`,
        fromUid: uid,
        type: 'text',
        content: message,
      }),
    );
  } else if (isForAll(task_type)) {
    // Loaded now and not at creation, so a lock set in the meantime still stops the task.
    const group = findGroup(service, group_id);
    checkLocks(group, ['mute_all']);
    changeManage(service, group, uid, { mute_all: task_type === 'mute_all_on' });
  } else {
    // The target may have left or become the owner since. Any type not handled above ends up in
    // this branch.
    checkTarget(service, group_id, target_uid);
    muteMember(service, group_id, uid, target_uid, task_type === 'mute_member_on');
  }
}

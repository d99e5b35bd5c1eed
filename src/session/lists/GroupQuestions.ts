import { errorText, intOf, isMap, type JsonMap, lineOf, longToastMs, textOf } from '@/base';
import { nav } from '@/nav';
import type { ImApiService } from '@/service';
import type { Packet } from '../link/ImClient';
import { sessionEpoch } from '../sessionResets';
import { sessionSlots } from '../sessionSlots';

function nameOf(user: unknown, otherwise: string): string {
  const map = isMap(user) ? user : {};
  return lineOf(map.nickname ?? map.username, otherwise).trim();
}

function groupOf(data: JsonMap) {
  const group = isMap(data.group) ? data.group : {};
  return { groupId: textOf(group.group_id).trim(), groupName: lineOf(group.name).trim() || '群聊' };
}

const questions = ['invite_confirm', 'join_apply', 'join_apply_rejected'];

/** Whether a packet tells of a change in one of the user's groups. */
export function changesGroup({ type, data }: Packet): boolean {
  return type === 'group.update' && !(isMap(data) && questions.includes(textOf(data.event)));
}

/** Asks the user what the service wants to know about people who join groups. */
export class GroupQuestions {
  /** The invitations that lie before the user. The service repeats them whenever the link comes up. */
  private readonly open = new Set<string>();

  constructor(
    private readonly api: ImApiService,
    /** Runs after an answer that may have changed the user's groups. */
    private readonly refresh: () => Promise<void>,
  ) {}

  readonly onPacket = ({ type, data }: Packet): void => {
    if (type !== 'group.update' || !isMap(data)) return;
    const event = textOf(data.event);
    if (event === 'invite_confirm') void this.askOnce(textOf(data.invite_id).trim(), data);
    if (event === 'join_apply') void askAboutJoinApply(data, this.refresh);
    if (event === 'join_apply_rejected') sessionSlots.toast('群主未通过你的进群申请', longToastMs);
  };

  private async askOnce(inviteId: string, data: JsonMap): Promise<void> {
    if (!inviteId || this.open.has(inviteId)) return;
    this.open.add(inviteId);
    await askAboutInvite(inviteId, data, this.api, this.refresh);
    this.open.delete(inviteId);
  }
}

/** Whoever scans a group's code asks for themselves. */
function isOwnWish({ user, from_user }: JsonMap): boolean {
  const uid = isMap(user) ? intOf(user.id) : 0;
  return uid > 0 && isMap(from_user) && intOf(from_user.id) === uid;
}

/** Tells an owner or admin that somebody waits to be let into a group. */
async function askAboutJoinApply(data: JsonMap, refresh: () => Promise<void>): Promise<void> {
  const { groupId, groupName } = groupOf(data);
  if (!groupId) return;
  const epoch = sessionEpoch();
  const user = nameOf(data.user, '用户');
  const wish = isOwnWish(data)
    ? `${user} 申请加入「${groupName}」`
    : `${nameOf(data.from_user, '成员')} 邀请 ${user} 加入「${groupName}」，对方已同意`;
  const wantsToHandle = await sessionSlots.ask({
    title: '进群确认',
    message: `${wish}，请确认是否允许进群。`,
    no: '稍后',
    yes: '去处理',
    dismissible: true,
  });
  if (!wantsToHandle || epoch !== sessionEpoch()) return;
  await nav.open('group-join-applies', { groupId });
  if (epoch === sessionEpoch()) await refresh();
}

/** Asks whether to follow an invitation into a group, and answers it. */
async function askAboutInvite(
  inviteId: string,
  data: JsonMap,
  api: ImApiService,
  refresh: () => Promise<void>,
): Promise<void> {
  const epoch = sessionEpoch();
  const ownerConfirms = data.need_owner_confirm === true;
  const accepts = await sessionSlots.ask({
    title: '群聊邀请',
    message: `${nameOf(data.from_user, '朋友')} 邀请你加入群聊「${groupOf(data).groupName}」${ownerConfirms ? '。同意后还需群主确认才能进群。' : ''}`,
    no: '拒绝',
    yes: ownerConfirms ? '同意' : '加入',
    dismissible: false,
  });
  if (accepts === undefined || epoch !== sessionEpoch()) return;
  try {
    const reply = await api.handleGroupInviteConfirm(inviteId, accepts ? 'accept' : 'reject');
    if (!accepts || epoch !== sessionEpoch()) return;
    if (textOf(reply.status) !== 'pending_owner') return await refresh();
    const message = textOf(reply.message).trim();
    sessionSlots.toast(message || '已同意邀请，等待群主确认后才能进群', longToastMs);
  } catch (error) {
    if (epoch !== sessionEpoch()) return;
    sessionSlots.toast(errorText(error), longToastMs);
  }
}

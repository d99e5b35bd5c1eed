/*
 * Describes a group's settings as data: switches with a key and texts, and choices that also carry
 * their options and read their present value from a group. The three small readers give both the
 * value and its label, so the two come from the same setting.
 */
import { type GroupInfo, usualRecallLimitSec } from '@/service';

export interface SwitchSetting {
  key: string;
  title: string;
  hint?: string;
  otherwise?: boolean;
  /** Switching it on takes a membership. */
  isPaid?: boolean;
}

/**
 * The label is worked out from the group and not looked up in options, so a value that isn't among
 * them still gets a text.
 */
export interface ChoiceSetting {
  key: string;
  title: string;
  note?: string;
  options: readonly (readonly [value: number | string, label: string])[];
  current: (group: GroupInfo) => number | string;
  label: (group: GroupInfo) => string;
}

/** The switches of the management page, section by section. */
export const switches = {
  muteAll: { key: 'mute_all', title: '全体禁言', isPaid: true },
  sidebar: { key: 'allow_sidebar', title: '允许侧边栏互动', otherwise: true },
  contacts: [
    { key: 'forbid_add_friend', title: '禁止互加', isPaid: true },
    { key: 'owner_except_add', title: '群主例外', otherwise: true },
    { key: 'admin_except_add', title: '管理员例外' },
    { key: 'forbid_voice_call', title: '禁止成员语音电话' },
  ],
  export: { key: 'forbid_export', title: '禁止成员导出聊天记录' },
  rules: [
    { key: 'forbid_member_invite', title: '禁止群成员邀请', hint: '关闭后仅群主/管理员可拉人' },
    { key: 'allow_qr_join', title: '允许二维码进群', hint: '关闭后群二维码与口令失效', otherwise: true },
    { key: 'only_admin_rename', title: '仅群主/管理员可改群名' },
    { key: 'screenshot_tip', title: '开启截屏提示' },
    { key: 'read_receipt', title: '开启已读提醒' },
    { key: 'show_recall', title: '显示群成员撤回记录', otherwise: true },
  ],
  joining: [
    {
      key: 'join_confirm',
      title: '开启进群确认',
      hint: '成员邀请好友时：先对方同意，再由群主审核后进群',
    },
    { key: 'admin_handle_join', title: '管理员可处理进群确认', otherwise: true },
  ],
} satisfies Record<string, SwitchSetting | SwitchSetting[]>;

/**
 * Each key here is spelled again in choices below; the two must be changed together.
 */
const floodSeconds = (group: GroupInfo) => group.manageInt('anti_flood_sec');
const recallSeconds = (group: GroupInfo) => group.manageInt('recall_limit_sec', usualRecallLimitSec);
const historyRight = (group: GroupInfo) => group.manageStr('history_perm', 'allow');

/**
 * The options are built while the module loads, calling label functions that stand further down.
 * That works because function declarations are hoisted; as constants they would not be ready yet.
 */
export const choices = {
  flood: {
    key: 'anti_flood_sec',
    title: '防刷屏',
    note: '限制普通成员发言频率，群主/管理员不受限',
    options: [0, 5, 10, 30, 60].map((seconds) => [seconds, floodLabel(seconds)] as const),
    current: floodSeconds,
    label: (group) => floodLabel(floodSeconds(group)),
  },
  history: {
    key: 'history_perm',
    title: '新成员查看历史消息权限',
    options: [
      ['allow', '允许查看'],
      ['deny', '不允许查看'],
    ],
    current: historyRight,
    // Anything but "deny" reads as allowed, while current gives the value unchanged.
    label: (group) => (historyRight(group) === 'deny' ? '不允许查看' : '允许查看'),
  },
  recall: {
    key: 'recall_limit_sec',
    title: '成员撤回消息时间限制',
    options: [120, 180, 300, 0].map((seconds) => [seconds, recallLabel(seconds)] as const),
    current: recallSeconds,
    label: (group) => recallLabel(recallSeconds(group)),
  },
} satisfies Record<string, ChoiceSetting>;

function floodLabel(seconds: number): string {
  return seconds > 0 ? `${seconds}秒发一条` : '关闭';
}

/**
 * Limits between the steps are rounded up to 2 or 3 minutes. Above 180 seconds the text starts at
 * 5: 200 seconds gives 5 minutes, 600 gives 10.
 */
function recallLabel(seconds: number): string {
  if (seconds <= 0) return '不限制';
  if (seconds <= 120) return '2分钟内';
  if (seconds <= 180) return '3分钟内';
  return `${Math.max(5, Math.round(seconds / 60))}分钟内`;
}

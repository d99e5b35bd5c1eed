import { requiredText, textIn } from '../input';
import type { Family, JsonMap } from '../Service';

/** What the service tells every client to show, to offer and to refuse. */

const features = `
  tab_contacts tab_discover home_search home_plus_menu home_plus_group home_plus_add_friend home_plus_scan
  conv_unread conv_pin conv_hide conv_delete
  add_friend_scan add_friend_phone_contacts add_friend_face_group add_friend_official
  contacts_new_friends contacts_groups contacts_tags
  chat_tool_album chat_tool_camera chat_tool_file chat_tool_location chat_tool_red_packet chat_tool_transfer
  chat_tool_voice_call chat_tool_video_call chat_tool_group_notice chat_tool_card chat_tool_chat_history
  chat_emoji chat_voice
  msg_forward msg_favorite msg_multi msg_quote msg_recall msg_remind msg_search
  group_name group_avatar group_qr group_notice group_manage group_remark
  moments_publish moments_cover moments_like moments_comment
  me_qr me_vip me_wallet me_real_name me_moments me_favorites me_export_records me_invite_reward
  settings_profile settings_account_security settings_notification settings_display settings_friend_privacy
  settings_blacklist settings_storage settings_chat_history settings_switch_account settings_zombie_fans
  wallet_recharge wallet_withdraw wallet_bills wallet_bank_cards wallet_pay_settings wallet_real_name`
  .trim()
  .split(/\s+/);

const shown = {
  status: 'on',
  visible: true,
  enabled: true,
  tip: '',
  red_dot: false,
  red_dot_version: 0,
  red_dot_text: '',
};

const blocked = [
  { domain: 'phishing.example', title: '已停止访问该网页', reason: '该网页涉嫌仿冒登录页面，骗取账号密码。' },
];
/** Too new for the list that clients keep. */
const foundToday = [
  { domain: 'fresh-phishing.example', title: '已停止访问该网页', reason: '该网页今日被多人举报，正在核实。' },
];
/** Those who run the service added these to the list by hand; the check doesn't know them. */
const listedByHand = [
  { domain: 'gambling.example', title: '网页包含违规内容', reason: '该网页涉嫌赌博，已停止访问。' },
];
const defaultTitle = '已停止访问该网页';
const defaultMessage = '网页存在安全风险，为维护绿色上网环境，已停止访问。';

export const clientSettings: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS push_registrations (
      registration_id TEXT PRIMARY KEY,
      uid INTEGER NOT NULL,
      platform TEXT NOT NULL,
      vendor TEXT NOT NULL
    );`,

  openOperations: {
    'GET /api/app/check-update': () => ({ has_update: false }),
  },

  operations: {
    'GET /api/im/client/features': () => ({
      features: {
        ...Object.fromEntries(features.map((key) => [key, shown])),
        // Nobody translates here.
        msg_translate: { ...shown, visible: false },
      },
      revision: 1,
    }),
    'GET /api/im/link/domain-blacklist': () => ({
      domains: [...blocked, ...listedByHand].map(({ domain }) => domain),
      items: [...blocked, ...listedByHand],
      default_title: defaultTitle,
      default_message: defaultMessage,
    }),
    'GET /api/im/link/check': ({ input }) => checkLink(textIn(input, 'url')),
    // Calls on one machine or in one network find their way without a relay.
    'GET /api/im/call/ice_servers': () => ({ iceServers: [] }),
    'GET /api/login/pcSession': () => ({ online: false, device_name: '' }),
    'POST /api/im/push/register': ({ service, uid, input }) => {
      service.db.run('INSERT OR REPLACE INTO push_registrations VALUES (?, ?, ?, ?)', [
        requiredText(input, 'registration_id'),
        uid,
        textIn(input, 'platform', 50),
        textIn(input, 'vendor', 50),
      ]);
    },
    'POST /api/im/push/unregister': ({ service, uid, input }) => {
      service.db.run('DELETE FROM push_registrations WHERE registration_id = ? AND uid = ?', [
        textIn(input, 'registration_id'),
        uid,
      ]);
    },
  },
};

function checkLink(address: string): JsonMap {
  const host = URL.canParse(address) ? new URL(address).hostname : '';
  const item = [...blocked, ...foundToday].find(
    ({ domain }) => host === domain || host.endsWith(`.${domain}`),
  );
  if (!item) return { blocked: false };
  return { blocked: true, display_host: host, page_title: item.title, message: item.reason };
}

import { requiredText, textIn } from '../input';
import type { Family } from '../Service';

/** What the service tells every client to show and to offer. */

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

export const clientSettings: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS push_registrations (
      registration_id TEXT PRIMARY KEY,
      uid INTEGER NOT NULL,
      platform TEXT NOT NULL,
      vendor TEXT NOT NULL
    );`,

  operations: {
    'GET /api/im/client/features': () => ({
      features: {
        ...Object.fromEntries(features.map((key) => [key, shown])),
        // Nobody translates here.
        msg_translate: { ...shown, visible: false },
      },
      revision: 1,
    }),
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

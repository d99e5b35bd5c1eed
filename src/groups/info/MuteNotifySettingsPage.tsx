/*
 * Shows one switch for each kind of message that still counts towards the unread badge while a
 * chat is muted. The page keeps no values of its own: a switch reads from the row in the prefs
 * store and writes back through prefs.set.
 */
import { useStore } from '@/base';
import { Page, VemoSettingsGroup, VemoSettingsSectionLabel } from '@/ui';
import type { ConversationPrefs } from '../ConversationPrefs';
import { SwitchRow } from '../rows';

/**
 * The first item of a pair is both the field read from the row and the name handed to prefs.set,
 * so it has to match in both places.
 */
export const muteExceptions = [
  ['muteExceptAtMe', '@我'],
  ['muteExceptAtAll', '@所有人'],
  ['muteExceptNotice', '群公告'],
] as const;

/** What a muted group still tells the user. */
export function MuteNotifySettingsPage({ prefs }: { prefs: ConversationPrefs }) {
  const row = useStore(prefs, (state) => state.row);
  return (
    <Page title="消息通知">
      <VemoSettingsSectionLabel text="开启免打扰后，以下消息仍会计入未读角标" />
      <VemoSettingsGroup>
        {muteExceptions.map(([name, title]) => (
          <SwitchRow
            key={name}
            title={title}
            value={row[name]}
            onChange={(value) => prefs.set(name, value)}
          />
        ))}
      </VemoSettingsGroup>
    </Page>
  );
}

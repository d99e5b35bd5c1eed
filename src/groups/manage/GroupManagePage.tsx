/*
 * Presents the management settings of a group and leads to the pages for admins, ownership,
 * muting, schedules and the blacklist. Values are read from a GroupManage store and changed
 * through it, so a switch or label follows the store and not the tap. Plain switches go straight
 * to manage.toggle, choices ask through a sheet first, and the row for automatic new groups asks
 * for confirmation. Rows for naming admins, transferring the group and scheduling are drawn for
 * the owner alone.
 */
import { usePageState, useStore } from '@/base';
import { nav, type ParamsOf, usePage } from '@/nav';
import { GroupInfo } from '@/service';
import {
  BackButton,
  LoadState,
  Page,
  Sheet,
  SheetChoice,
  showVemoConfirmDialog,
  VemoSettingsGroup,
} from '@/ui';
import { groupParts } from '../OpenGroup';
import { NavRow, SwitchRow } from '../rows';
import { useGroupEnd } from '../useGroupEnd';
import { ensureVip } from './ensureVip';
import { GroupAdminsPage } from './GroupAdminsPage';
import { GroupBlacklistPage } from './GroupBlacklistPage';
import { GroupManage } from './GroupManage';
import css from './GroupManagePage.module.css';
import { GroupMuteManagePage } from './GroupMuteManagePage';
import { GroupTransferOwnerPage } from './GroupTransferOwnerPage';
import { settingChangesOf } from './SettingChanges';
import { GroupSchedulePage } from './schedule/GroupSchedulePage';
import { type ChoiceSetting, choices, type SwitchSetting, switches } from './settings';

/**
 * Stands in while no group is there, so that labels and sheets can still work out a value.
 */
const noGroup = new GroupInfo();

/** What owner and admins decide for a group; see the route. */
export default function GroupManagePage({ groupId, group: known }: ParamsOf<'group-manage'>) {
  useGroupEnd(groupId);
  const page = usePage<boolean>();
  // The changes are looked up by group id and not created here, which lets a new visit show those
  // of an earlier one that are still waiting.
  const manage = usePageState(
    () => new GroupManage(groupId, known, { ...groupParts, changes: settingChangesOf(groupId), ensureVip }),
  );
  const { group, isLoading } = useStore(manage, (state) => state);
  // Applies only until there is a group, so a later reload does not blank the page. If loading
  // ends without one, the rows appear with their default values.
  if (!group && isLoading)
    return (
      <Page title="群管理">
        <LoadState />
      </Page>
    );

  const { isOwner } = manage;
  // The value shown is the group's own, or else the setting's default, or else false. toggle asks
  // about membership only when a paid switch is turned on.
  const toggleOf = (setting: SwitchSetting) => (
    <SwitchRow
      key={setting.key}
      title={setting.title}
      hint={setting.hint}
      value={group?.manageBool(setting.key, setting.otherwise) ?? setting.otherwise ?? false}
      isLocked={group?.isLocked(setting.key)}
      onChange={(value) => manage.toggle(setting, value)}
    />
  );
  const labelOf = (choice: ChoiceSetting) => choice.label(group ?? noGroup);
  // The lock is checked before the sheet opens, so the user does not choose in vain. manage.set
  // checks again, because the group may have changed while the sheet was open.
  const choose = async (choice: ChoiceSetting) => {
    if (!manage.isOpen(choice.key, choice.title)) return;
    // Reads the store afresh: the group of this render may be outdated after the awaits that come
    // before.
    const value = await askFor(choice, manage.state.group ?? noGroup);
    // undefined means the sheet was closed without a choice. Testing for truth instead would also
    // throw away a chosen 0.
    if (value !== undefined) await manage.set(choice.key, value);
  };
  // A choice does not pass through toggle, so the membership question is asked here, before the
  // sheet. The watch is taken first because that question may lead the user elsewhere, and the
  // sheet should not open on top of another page.
  const chooseFlood = async () => {
    const isStillWanted = nav.watchTop();
    if ((await manage.mayUsePaid(choices.flood.title)) && isStillWanted()) await choose(choices.flood);
  };
  // Once the transfer is done the user no longer owns the group, so this page closes too instead
  // of staying open with the owner's rows.
  const transfer = async () => {
    const isDone = await nav.show<boolean>('page', () => (
      <GroupTransferOwnerPage groupId={groupId} group={group} />
    ));
    if (isDone) page.close(true);
  };

  return (
    <Page title="群管理" leading={<BackButton onClick={() => page.close(true)} />}>
      {isOwner && (
        <VemoSettingsGroup>
          <NavRow
            title="设置群管理"
            onTap={() => void nav.show('page', () => <GroupAdminsPage groupId={groupId} group={group} />)}
          />
          <NavRow title="群主转让" onTap={() => void transfer()} />
        </VemoSettingsGroup>
      )}
      <VemoSettingsGroup topMargin={8}>
        {toggleOf(switches.muteAll)}
        <NavRow title={choices.flood.title} value={labelOf(choices.flood)} onTap={() => void chooseFlood()} />
        {toggleOf(switches.sidebar)}
        <NavRow
          title="禁言"
          value="设置"
          onTap={() => void nav.show('page', () => <GroupMuteManagePage groupId={groupId} group={group} />)}
        />
        {isOwner && (
          <NavRow
            title="定时任务"
            value="发消息/禁言"
            onTap={() => void nav.show('page', () => <GroupSchedulePage groupId={groupId} group={group} />)}
          />
        )}
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={8}>
        <NavRow
          title="群黑名单"
          onTap={() => void nav.show('page', () => <GroupBlacklistPage groupId={groupId} />)}
        />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={8}>{switches.contacts.map(toggleOf)}</VemoSettingsGroup>
      <VemoSettingsGroup topMargin={8}>
        <NavRow
          title={choices.history.title}
          value={labelOf(choices.history)}
          valueColor="var(--vemo-link-color)"
          onTap={() => void choose(choices.history)}
        />
        {toggleOf(switches.export)}
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={8}>
        {switches.rules.map(toggleOf)}
        <NavRow
          title={choices.recall.title}
          value={labelOf(choices.recall)}
          onTap={() => void choose(choices.recall)}
        />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={8}>
        {switches.joining.map(toggleOf)}
        <NavRow title="进群确认记录" onTap={() => void nav.open('group-join-applies', { groupId })} />
        <NextGroupRow manage={manage} />
      </VemoSettingsGroup>
      <div style={{ height: 32 }} />
    </Page>
  );
}

/**
 * Kept apart from the other switches because its row asks before changing and so cannot be drawn
 * by toggleOf.
 */
const nextGroup = { key: 'auto_new_group', title: '群满自动进新群' };

/** Asks before it changes anything. */
function NextGroupRow({ manage }: { manage: GroupManage }) {
  const { key, title } = nextGroup;
  // While there is no group the setting counts as off.
  const isOn = useStore(manage, ({ group }) => group?.manageBool(key) ?? false);
  // The order matters: first the lock, then membership, then the confirmation, so that nobody
  // confirms something that would be turned down afterwards.
  const change = async () => {
    if (!manage.isOpen(key, title)) return;
    const isStillWanted = nav.watchTop();
    // Turning the setting off goes straight to the confirmation. Turning it on needs both a
    // membership and a user who is still on this page.
    if (!isOn && !((await manage.mayUsePaid(title)) && isStillWanted())) return;
    const isSure = await showVemoConfirmDialog({
      title: isOn ? `关闭${title}` : `开启${title}`,
      message: isOn
        ? '确定关闭该功能？'
        : '开启后，群成员达到上限时将自动创建新群并引导成员加入（VIP 功能）。',
      confirmLabel: '确定',
    });
    // isOn is the value from when the row was drawn, the same one the dialog's text was built
    // from, so what is sent matches what the user agreed to.
    if (isSure) await manage.set(key, !isOn);
  };
  return (
    <NavRow
      title={title}
      badge="VIP"
      value={isOn ? '已开启' : '未开启'}
      valueColor={isOn ? 'var(--vemo-badge)' : undefined}
      onTap={() => void change()}
    />
  );
}

/**
 * Resolves to the value of the chosen option, or to undefined when the sheet is closed without
 * one.
 */
function askFor({ title, note, options, current }: ChoiceSetting, group: GroupInfo) {
  // Compared strictly with the options below, so current has to return the same type as their
  // values: a '30' would not mark the option 30.
  const now = current(group);
  return nav.show<number | string>(
    'sheet',
    (close) => (
      <Sheet title={title}>
        {note && <p className={css.note}>{note}</p>}
        {options.map(([value, label]) => (
          <SheetChoice key={value} isChosen={value === now} onClick={() => close(value)}>
            {label}
          </SheetChoice>
        ))}
      </Sheet>
    ),
    { label: title },
  );
}

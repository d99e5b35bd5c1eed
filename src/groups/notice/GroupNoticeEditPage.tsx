/*
 * Draws the form for a group's notice and check-in over a GroupNoticeEdit, which holds the values
 * and does the saving. Input goes to the edit's setters and toggles, and the page renders again
 * from its state. The edit reports back through the toast and close callbacks given to it here.
 * Cancelling closes with false, a completed save with true.
 */
import { usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { imApi } from '@/service';
import {
  AppBarButton,
  LimitedField,
  Page,
  useLeaveQuestion,
  VemoSettingsGroup,
  VemoSettingsSwitchTile,
  VemoToast,
} from '@/ui';
import { NavRow } from '../rows';
import { GroupCheckinRecordsPage } from './GroupCheckinRecordsPage';
import { defaultPrompt, GroupNoticeEdit, type NoticeSource } from './GroupNoticeEdit';
import css from './GroupNoticeEditPage.module.css';

interface GroupNoticeEditPageProps {
  groupId: string;
  groupName: string;
  /**
   * The starting values. The edit compares with these to tell what the user changed.
   */
  group: NoticeSource;
}

/** Edits the notice of a group and its check-in. Gives true once they are saved. */
export function GroupNoticeEditPage({ groupId, groupName, group }: GroupNoticeEditPageProps) {
  const page = usePage<boolean>();
  const edit = usePageState(
    () =>
      new GroupNoticeEdit(groupId, group, {
        api: imApi,
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        close: (isSaved) => page.close(isSaved),
      }),
  );
  // Selects the whole state, because canSave and hasChanged are getters worked out from it: a
  // change that didn't render the page would leave the finish button and the leave question out of
  // date.
  const { notice, checkinEnabled, promptEnabled, prompt, isSaving } = useStore(edit, (state) => state);
  // Goes by hasChanged rather than canSave, since canSave turns false while a save is running.
  useLeaveQuestion(edit.hasChanged);
  const openRecords = () =>
    nav.show('page', () => <GroupCheckinRecordsPage groupId={groupId} groupName={groupName} />);
  // The prompt's controls are shown only while the check-in is on, and its text only while the
  // prompt is on. Hiding them doesn't reset their values: they stay in the edit and still count
  // when the check-in is saved. During a save the switch loses its handler and the checkbox is
  // disabled, which matches the guards in the edit's toggles. The limits handed to the fields are
  // 2000 for the notice and 80 for the prompt.
  return (
    <Page
      title="群公告"
      leading={
        <AppBarButton disabled={isSaving} onClick={() => page.close(false)}>
          取消
        </AppBarButton>
      }
      actions={
        <AppBarButton className={css.finish} disabled={!edit.canSave} onClick={() => void edit.submit()}>
          完成
        </AppBarButton>
      }
    >
      <LimitedField
        isMultiline
        className={css.notice}
        aria-label="群公告"
        placeholder="请编辑群公告"
        value={notice}
        max={2000}
        onChange={edit.setNotice}
      />
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsSwitchTile
          title="设为开课签到"
          value={checkinEnabled}
          onChanged={isSaving ? undefined : () => edit.toggleCheckin()}
        />
        {checkinEnabled && (
          <>
            <label className={css.prompt}>
              <input
                type="checkbox"
                checked={promptEnabled}
                disabled={isSaving}
                onChange={() => edit.togglePrompt()}
              />
              <span>
                签到成功提示语
                <small>成员签到后，系统会自动发送一条消息</small>
              </span>
            </label>
            {promptEnabled && (
              <div className={css.field}>
                <LimitedField
                  aria-label="签到成功提示语"
                  placeholder={defaultPrompt}
                  value={prompt}
                  max={80}
                  onChange={edit.setPrompt}
                />
              </div>
            )}
          </>
        )}
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <NavRow title="签到记录" onTap={() => void openRecords()} />
      </VemoSettingsGroup>
      <p className={css.note}>
        开启「开课签到」后，成员可在群公告下方点击签到；每次重新开启或发布公告会开启新场次。
      </p>
    </Page>
  );
}

/*
 * Shows the form for the last choices before an export and leaves the work to ExportSettings.
 * Edits go there through change and setSyncEssence, and the new state comes back through useStore
 * and redraws the form. The done button starts complete, which ends by calling the function that
 * closes this page with the new record.
 */
import { usePageState, useStore } from '@/base';
import { usePage } from '@/nav';
import { AppBarButton, Page, VemoToast } from '@/ui';
import type { ChatExportDraft } from '../draft/ChatExportDraft';
import { FormSwitch, RecordForm } from '../form/RecordForm';
import css from '../form/RecordForm.module.css';
import type { CourseRecord } from '../records/CourseRecord';
import { ExportSettings } from './ExportSettings';

export function ChatExportSettingsPage({ draft }: { draft: ChatExportDraft }) {
  const page = usePage<CourseRecord>();
  // ExportSettings gets the toast and the closing as functions, so it needs to know nothing of the
  // page.
  const settings = usePageState(
    () =>
      new ExportSettings(
        draft,
        (message, durationMs) => VemoToast.show(message, durationMs),
        (record) => page.close(record),
      ),
  );
  // The pictures are not part of this state, because they are fixed when the settings are made.
  const { values, syncEssence, isBusy } = useStore(settings, (state) => state);
  return (
    <Page
      title="导出设置"
      actions={
        <AppBarButton className={css.done} disabled={isBusy} onClick={() => void settings.complete()}>
          完成
        </AppBarButton>
      }
    >
      <RecordForm
        values={values}
        onChange={(change) => settings.change(change)}
        isBusy={isBusy}
        pictures={settings.pictures}
        picturesLabel="从选中消息选择"
        thumbnailNote="点击可从相册、拍照或选中消息中更换缩略图"
      >
        <FormSwitch
          title="同步到群精华"
          note="(同步到群精华后，可逐群逐条转播)"
          value={syncEssence}
          onChange={(value) => settings.setSyncEssence(value)}
        />
        <FormSwitch
          title="禁止传播"
          note="(开启后，其他人将无法转发分享该课程)"
          value={values.isLocked}
          onChange={(isLocked) => settings.change({ isLocked })}
        />
      </RecordForm>
    </Page>
  );
}

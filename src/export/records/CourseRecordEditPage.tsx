/*
 * Shows the form for a record that was exported earlier, with RecordEdit holding the values and
 * doing the saving. The pictures on offer come from the chat history inside the record, as there
 * is no draft any more. The page closes with the changed record as its result, and the caller has
 * to take that in place of the old one.
 */
import { usePageState, useStore } from '@/base';
import { usePage } from '@/nav';
import { AppBarButton, Page, VemoToast } from '@/ui';
import { FormSwitch, RecordForm } from '../form/RecordForm';
import css from '../form/RecordForm.module.css';
import type { CourseRecord } from './CourseRecord';
import { RecordEdit } from './RecordEdit';

export function CourseRecordEditPage({ record }: { record: CourseRecord }) {
  const page = usePage<CourseRecord>();
  const edit = usePageState(
    () =>
      new RecordEdit(
        record,
        (message, durationMs) => VemoToast.show(message, durationMs),
        (changed) => page.close(changed),
      ),
  );
  // While isBusy is set, the done button is disabled and the form is told as well.
  const { values, isBusy } = useStore(edit, (state) => state);
  return (
    <Page
      title="导出设置"
      actions={
        <AppBarButton className={css.done} disabled={isBusy} onClick={() => void edit.save()}>
          完成
        </AppBarButton>
      }
    >
      <RecordForm
        values={values}
        onChange={(change) => edit.change(change)}
        isBusy={isBusy}
        pictures={record.pictureUrls}
        picturesLabel="从聊天记录选择"
      >
        <FormSwitch
          title="禁止转发"
          value={values.isLocked}
          onChange={(isLocked) => edit.change({ isLocked })}
        />
      </RecordForm>
    </Page>
  );
}

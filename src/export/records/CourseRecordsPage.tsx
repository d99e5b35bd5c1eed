/*
 * Lists the stored exports with a search field, refresh by pulling and a mode for deleting several
 * at once. The keyword and the marks live in ExportRecords, the records themselves in the shared
 * store, and the page combines the two on each render. Cards get the ExportRecords object too, so
 * that they can act on the same state.
 */
import { errorText, usePageState, useStore } from '@/base';
import { AppBarButton, EmptyNote, Page, SearchField, VemoPullRefresh, VemoToast } from '@/ui';
import { courseRecordStore } from './CourseRecordStore';
import css from './CourseRecordsPage.module.css';
import { ExportRecords } from './ExportRecords';
import { RecordCard } from './RecordCard';
import { isSureToDelete } from './recordActions';

/** What the user has exported of chats. */
export default function CourseRecordsPage() {
  const records = usePageState(
    () => new ExportRecords(courseRecordStore, (message, durationMs) => VemoToast.show(message, durationMs)),
  );
  const { keyword, selected } = useStore(records, (state) => state);
  // Subscribing to the store here redraws the list when a record is added, replaced or removed
  // elsewhere.
  const listed = records.listed(useStore(courseRecordStore, (state) => state.records));
  const deleteSelected = async () => {
    // Counts all marked records, including those that the present search hides, because they are
    // deleted too.
    const question = `确定删除已选 ${selected?.length} 条记录？本地文件将一并删除。`;
    // After a failure the marks are still there, so the user can try again.
    if (await isSureToDelete(question))
      await records.deleteSelected().catch((error) => VemoToast.showSnackBar(errorText(error)));
  };
  // The managing button is disabled for an empty list only while nothing is being marked;
  // otherwise a search without matches would trap the user in that mode.
  return (
    <Page
      title={selected ? `已选 ${selected.length} 项` : '导出记录'}
      actions={
        selected && (
          <AppBarButton
            className={css.delete}
            disabled={selected.length === 0}
            onClick={() => void deleteSelected()}
          >
            删除
          </AppBarButton>
        )
      }
      background="var(--vemo-cell-bg)"
      bodyClassName={css.body}
    >
      <SearchField
        className={css.search}
        hint="搜索标题或备注"
        value={keyword}
        onChange={(text) => records.search(text)}
      />
      <div className={css.order}>
        <span>最新</span>
        <button
          type="button"
          disabled={listed.length === 0 && !selected}
          onClick={() => records.toggleManaging()}
        >
          {selected ? '完成' : '管理'}
        </button>
      </div>
      <div className={css.scroller}>
        <VemoPullRefresh onRefresh={() => records.refresh()} listed={keyword.trim()}>
          {listed.length === 0 ? (
            <EmptyNote>{keyword.trim() ? '无匹配结果' : '暂无导出记录'}</EmptyNote>
          ) : (
            <ul className={css.list}>
              {listed.map((record) => (
                <li key={record.id}>
                  <RecordCard record={record} records={records} isSelected={selected?.includes(record.id)} />
                </li>
              ))}
            </ul>
          )}
        </VemoPullRefresh>
      </div>
    </Page>
  );
}

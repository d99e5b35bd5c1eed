import { type JsonMap, longToastMs, textOf, usePageState, useStore } from '@/base';
import { nav, type ParamsOf } from '@/nav';
import { imApi } from '@/service';
import { Button, ChevronRightIcon, NoRows, Page, VemoToast, WarningIcon } from '@/ui';
import { AppealCard } from './AppealCard';
import { ComplaintRecords, dateOf, isWithdrawn, reporterName } from './ComplaintRecords';
import css from './ComplaintRecordsPage.module.css';

/** Earlier complaints about the same target, and the way to speak against them. */
export function ComplaintRecordsPage(target: Pick<ParamsOf<'complaint-guide'>, 'targetId' | 'targetKind'>) {
  const list = usePageState(
    () =>
      new ComplaintRecords(target, {
        api: imApi,
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        askForAppeal: (text) =>
          nav.show<string>('dialog', (close) => <AppealCard initialText={text} close={close} />, {
            label: '申诉',
            dismissible: false,
          }),
      }),
  );
  const { records, isLoading } = useStore(list, (state) => state);
  return (
    <Page
      title="投诉记录"
      footer={
        <div className={css.footer}>
          <Button look="text" onClick={() => void list.appeal()}>
            申诉
          </Button>
        </div>
      }
      bodyClassName={css.body}
    >
      <button
        type="button"
        className={css.notice}
        onClick={() =>
          VemoToast.show('如账号被限制，请通过申诉说明情况，工作人员将尽快核实处理。', longToastMs)
        }
      >
        <WarningIcon size={20} color="#ffa000" />
        <span>被封说明，解封办法</span>
        <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
      </button>
      <div className={css.list}>
        {isLoading || !records?.length ? (
          <NoRows isLoading={isLoading} hasFailed={!records} retry={() => void list.load()}>
            <p className={css.none}>暂无投诉记录</p>
          </NoRows>
        ) : (
          records.map((record, at) => <Card key={textOf(record.report_id) || at} record={record} />)
        )}
      </div>
    </Page>
  );
}

function Card({ record }: { record: JsonMap }) {
  return (
    <article className={css.card}>
      <p>投诉时间：{dateOf(record)}</p>
      <p>
        投诉人：<b>{reporterName(record)}</b>
      </p>
      <p>违规原因：{textOf(record.category) || textOf(record.reason)}</p>
      {isWithdrawn(record) && <span>已撤销</span>}
    </article>
  );
}

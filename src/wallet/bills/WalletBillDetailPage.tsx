import { type JsonMap, longToastMs } from '@/base';
import { usePage } from '@/nav';
import { clipboard } from '@/platform';
import {
  BillIcon,
  ChevronRightIcon,
  CloseButton,
  CommentIcon,
  CopyIcon,
  FileIcon,
  type IconView,
  Page,
  useLongPress,
  VemoToast,
} from '@/ui';
import { deltaOf, signedYuan } from '../ledger/entry';
import { LedgerEntryIcon } from '../ledger/LedgerEntryIcon';
import { openPeer, peerOf } from '../ledger/openPeer';
import { detailOf } from './billDetail';
import css from './WalletBillDetailPage.module.css';

const toast = (message: string) => VemoToast.show(message, longToastMs);

/** One entry of the bill in full. */
export default function WalletBillDetailPage({ entry }: { entry: JsonMap }) {
  const page = usePage();
  const { title, rows, orderNo, kind } = detailOf(entry);
  const peer = peerOf(entry, ['peer_uid']);
  const copyOrder = async () => {
    if (!orderNo) return;
    await clipboard.writeText(orderNo);
    toast('单号已复制');
  };
  const copy = () => void copyOrder().catch(() => {});
  const subject = { transfer: '转账', red_packet: '红包', other: '交易' }[kind];
  return (
    <Page
      background="var(--vemo-cell-bg)"
      leading={<CloseButton size={22} onClick={page.back} />}
      bodyClassName={css.body}
    >
      <div className={css.head}>
        <LedgerEntryIcon entry={entry} size={56} round={false} />
        <h1>{title}</h1>
        <strong>{signedYuan(deltaOf(entry))}</strong>
      </div>
      <dl className={css.rows}>
        {rows.map(({ label, value, isOrder }) => (
          <div key={label}>
            <dt>{label}</dt>
            {isOrder ? <OrderNo value={value} onLongPress={copy} /> : <dd>{value}</dd>}
          </div>
        ))}
      </dl>
      <div className={css.services}>
        <h2>账单服务</h2>
        {peer.isThere && (
          <Service
            icon={CommentIcon}
            label="定位到聊天位置"
            onTap={() => void openPeer(entry, peer, ['peer'])}
          />
        )}
        <Service
          icon={FileIcon}
          label={`申请${subject}电子凭证`}
          onTap={() => toast('电子凭证功能即将上线')}
        />
        {kind !== 'other' && (
          <Service
            icon={BillIcon}
            label={`查看往来${subject}`}
            onTap={() => toast(`可在账单页筛选「${subject}」查看往来`)}
          />
        )}
        <Service icon={CopyIcon} label="复制单号" onTap={copy} />
        <p>本服务由澜朵提供</p>
      </div>
    </Page>
  );
}

function OrderNo({ value, onLongPress }: { value: string; onLongPress: () => void }) {
  return (
    <dd className={css.order} {...useLongPress(onLongPress)}>
      {value}
    </dd>
  );
}

function Service({ icon: Icon, label, onTap }: { icon: IconView; label: string; onTap: () => void }) {
  return (
    <button type="button" onClick={onTap}>
      <Icon size={20} color="var(--vemo-link-color)" />
      <span>{label}</span>
      <ChevronRightIcon size={18} color="var(--vemo-chevron)" />
    </button>
  );
}

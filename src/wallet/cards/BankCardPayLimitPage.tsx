/*
 * Shows a fixed table of limits and fees under the title and last four digits of the given card.
 * Nothing is asked of the service.
 */
import type { JsonMap } from '@/base';
import { Page } from '@/ui';
import { BankCardItem } from './BankCardItem';
import css from './BankCardPayLimitPage.module.css';

/**
 * These texts are the same for every card and enforce nothing themselves. Each label is also the
 * React key of its row, so no two may be alike.
 */
const limits = [
  ['单笔提现', '0.01～50000 元'],
  ['单笔充值', '0.01～50000 元'],
  ['提现服务费', '提现金额的 3%'],
  ['到账说明', '扣费后打款至本卡，约 2 小时内'],
  ['支付密码', '单笔超过 200 元需验证支付密码'],
] as const;

export default function BankCardPayLimitPage({ card: given }: { card: JsonMap }) {
  const card = BankCardItem.fromJson(given);
  return (
    <Page title="支付限额查询">
      <p className={css.caption}>
        {BankCardItem.title(card)}（尾号 {card.last4}）
      </p>
      <dl className={css.limits}>
        {limits.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <p className={css.caption}>限额以澜朵支付通道规则为准。提现需已完成实名认证，并绑定本人银行卡。</p>
    </Page>
  );
}

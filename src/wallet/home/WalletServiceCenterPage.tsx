import { nav } from '@/nav';
import { Button, ChevronRightIcon, HeadsetIcon, Page, VemoSettingsGroup, VemoToast } from '@/ui';
import css from './WalletServiceCenterPage.module.css';

const questions = [
  {
    title: '充值未到账怎么办？',
    answer: '一般 1–5 分钟内到账。若超时未到账，请核对支付结果页订单号，并联系在线客服核实。',
  },
  {
    title: '提现多久到账？',
    answer: '工作日一般当天到账，节假日可能延迟 1–2 个工作日。请留意银行卡短信通知。',
  },
  {
    title: '如何修改支付密码？',
    answer: '进入钱包 → 支付设置 → 修改支付密码。若忘记密码，可在支付设置中重置（演示环境）。',
  },
  {
    title: '红包 / 转账问题',
    answer: '红包与转账请在聊天窗口「+」面板发起。未领取红包将在 24 小时后退回，转账可在详情中查看状态。',
  },
];

const toast = (message: string) => () => VemoToast.show(message, 1000);

/** Answers about the wallet. */
export default function WalletServiceCenterPage() {
  return (
    <Page title="客服中心">
      <section className={css.greeting} data-theme="light">
        <span className={css.avatar}>
          <HeadsetIcon size={33} />
        </span>
        <h2>你好，有什么可以帮你？</h2>
        <p>服务时间 9:00 - 22:00</p>
        <Button onClick={toast('已接入在线客服（演示）')}>联系在线客服</Button>
      </section>
      <h2 className={css.caption}>常见问题</h2>
      <VemoSettingsGroup>
        {questions.map(({ title, answer }) => (
          <Tile key={title} title={title} onTap={() => showAnswer(title, answer)} />
        ))}
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={12}>
        <Tile title="服务热线" trailing="400-000-0000" onTap={toast('拨打客服热线（演示）')} />
        <Tile title="意见反馈" onTap={toast('反馈已提交（演示）')} />
      </VemoSettingsGroup>
      <p className={css.footer}>本服务由澜朵支付提供</p>
    </Page>
  );
}

function Tile({ title, trailing, onTap }: { title: string; trailing?: string; onTap: () => void }) {
  return (
    <button type="button" className={css.tile} onClick={onTap}>
      <span>{title}</span>
      {trailing && <em>{trailing}</em>}
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}

function showAnswer(title: string, answer: string): void {
  void nav.show(
    'sheet',
    (close) => (
      <div className={css.answer}>
        <i />
        <h2>{title}</h2>
        <p>{answer}</p>
        <button type="button" onClick={() => close()}>
          知道了
        </button>
      </div>
    ),
    { label: title },
  );
}

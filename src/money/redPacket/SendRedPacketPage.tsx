/*
 * Shows the form for sending a red packet, to one person or to a group, and hands what is typed to
 * SendRedPacketState. The state owns the form's values and the payment; the page turns them into
 * fields, a large total and two sheets for choosing a cover or a greeting. When the payment
 * succeeds, the state calls page.close with the server's answer, which becomes this page's result.
 * An empty groupId means a single receiver, and the field for the number of shares is then left
 * out.
 */
import type { ReactNode } from 'react';
import { digitsIn, type JsonMap, plainYuan, usePageState, useStore } from '@/base';
import { nav, type ParamsOf, usePage } from '@/nav';
import { imApi } from '@/service';
import {
  AppBarButton,
  Button,
  CheckIcon,
  ChevronRightIcon,
  CloseButton,
  EmojiIcon,
  LimitedField,
  MoreIcon,
  Page,
  RedPacketIcon,
  Sheet,
  useFieldText,
  useReplacedText,
  VemoToast,
} from '@/ui';
import { paymentParts } from '..';
import { dropSmallDecimals, fenOf, longestAmount } from '../amount/amountText';
import { OpenPayments } from '../OpenPayments';
import { useStayWhilePaying } from '../useStayWhilePaying';
import css from './SendRedPacketPage.module.css';
import { covers, greetings, SendRedPacketState } from './SendRedPacketState';

/** Puts money into a red packet. */
export default function SendRedPacketPage(target: ParamsOf<'send-red-packet'>) {
  const page = usePage<JsonMap>();
  const packet = usePageState(
    () =>
      new SendRedPacketState(
        { ...paymentParts, sendRedPacket: imApi.sendRedPacket, close: page.close },
        target,
      ),
  );
  // Shares the state with the hook, which ties leaving the page to the running payment.
  useStayWhilePaying(packet);
  const { amount, count, greeting, cover, isPaying } = useStore(packet, (state) => state);
  // Text that gives no amount counts as 0, which shows a zero total and disables the send button.
  // That button checks no more than this: too large an amount or a bad count leaves it enabled,
  // and submit answers with a toast.
  const fen = fenOf(amount) ?? 0;
  const isGroup = target.groupId !== '';
  // Both fields clean their text with the same functions the state's setters use, digitsIn here
  // and dropSmallDecimals below, so field and state agree on what was typed.
  const countField = useFieldText({ value: count, read: digitsIn, onChange: packet.setCount });
  const amountField = useFieldText({
    value: amount,
    max: longestAmount,
    read: dropSmallDecimals,
    onChange: packet.setAmount,
  });
  const replacedCount = useReplacedText();
  const replacedAmount = useReplacedText();
  // The flag is true only while the greeting is still the first preset, which is how the form
  // starts; a greeting of the user's own makes it false.
  const replacedGreeting = useReplacedText(greeting === greetings[0]);

  const pickCover = async () => {
    // The cover in use is marked with a check. The sheet shows the value from the render in which
    // it was opened.
    const chosen = await pick('红包封面', covers, (name) => (
      <>
        <RedPacketIcon size={22} color="#fa5a3c" />
        {name}
        {name === cover && <CheckIcon size={20} color="var(--vemo-brand)" className={css.end} />}
      </>
    ));
    // A sheet closed without a choice gives undefined, and the current cover stays.
    if (chosen) packet.setCover(chosen);
  };
  const pickGreeting = async () => {
    const chosen = await pick('选择祝福语', greetings, (text) => text);
    // Replaces the whole greeting, including one the user has typed; it can still be edited in the
    // field afterwards.
    if (chosen) packet.setGreeting(chosen);
  };

  return (
    <Page
      title="发红包"
      leading={<CloseButton onClick={page.back} />}
      actions={
        <AppBarButton
          aria-label="更多"
          onClick={() => VemoToast.show('红包说明：演示零钱，非真实支付', 2000)}
        >
          <MoreIcon />
        </AppBarButton>
      }
      bodyClassName={css.body}
    >
      <OpenPayments payment={packet} />
      {isGroup && (
        <label className={css.row}>
          红包个数
          <input inputMode="numeric" placeholder="填写个数" {...countField} {...replacedCount} />个
        </label>
      )}
      <label className={css.row}>
        {isGroup ? '总金额' : '金额'}
        <input inputMode="decimal" placeholder="0.00" {...amountField} {...replacedAmount} />
        <span className={css.sign}>¥</span>
      </label>
      <div className={css.row}>
        <LimitedField
          className={css.greeting}
          max={30}
          placeholder={greetings[0]}
          aria-label="祝福语"
          value={greeting}
          onChange={(value) => packet.setGreeting(value)}
          {...replacedGreeting}
        />
        <button type="button" aria-label="选择祝福语" onClick={() => void pickGreeting()}>
          <EmojiIcon size={24} color="var(--vemo-muted-text)" />
        </button>
      </div>
      <button type="button" className={css.row} onClick={() => void pickCover()}>
        红包封面
        <span className={css.cover}>{cover}</span>
        <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
      </button>
      <p className={css.sum} data-testid="amount">
        <small>¥&nbsp;</small>
        {plainYuan(fen)}
      </p>
      <Button className={css.send} isBusy={isPaying} disabled={fen < 1} onClick={() => void packet.submit()}>
        塞钱进红包
      </Button>
      <p className={css.hint}>未领取的红包，将于 24 小时后发起退款</p>
    </Page>
  );
}

/**
 * Offers the choices in a bottom sheet and resolves with the one tapped. Choices serve as React
 * keys, so they must differ from each other, and they must not be empty, because the callers treat
 * an empty result as no choice. The caller decides how each row looks through show.
 */
function pick<Choice extends string>(
  title: string,
  choices: readonly Choice[],
  show: (choice: Choice) => ReactNode,
): Promise<Choice | undefined> {
  return nav.show<Choice>(
    'sheet',
    (close) => (
      <Sheet title={title}>
        {choices.map((choice) => (
          <button key={choice} type="button" className={css.choice} onClick={() => close(choice)}>
            {show(choice)}
          </button>
        ))}
      </Sheet>
    ),
    { label: title },
  );
}

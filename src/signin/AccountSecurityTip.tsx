/*
 * Shows a fixed warning in a dialog. The card takes its own light theme, and its text can be
 * scrolled from the keyboard.
 */
import { nav } from '@/nav';
import { Button } from '@/ui';
import css from './AccountSecurityTip.module.css';

/**
 * Each text also serves as the React key of its paragraph, so no two may be equal.
 */
const paragraphs = [
  '尊敬的用户：',
  '为保障您的合法权益与财产安全，维护清朗网络环境，根据国家网络安全相关法律法规及平台用户协议，澜朵账号仅限本人实名注册、本人使用，平台严禁以任何形式租借、转借、转让、售卖账号，不得以利益、人情等任何理由将账号交由他人使用。',
  '若您将账号租借给他人，尤其是被电信网络诈骗团伙获取，诈骗分子将利用您的实名注册信息，对您的亲友、同事、合作伙伴等实施诈骗行为。一旦诈骗既遂，公安机关将依法第一时间追溯账号实名注册人，您将作为直接责任人承担相应刑事责任及连带法律责任，相关后果由您本人自行承担。',
  '请务必提高安全防范意识，妥善保管个人账号、密码及实名信息，切勿因小利触碰法律红线，避免自身沦为诈骗工具，蒙受法律与财产双重损失。',
];
/**
 * Used twice, as the visible heading and as the label of the dialog.
 */
const title = '账号安全注册重要提醒';

/** Warns against lending or selling accounts. */
export function showAccountSecurityTip(): Promise<void> {
  // The button is the only thing in the card that calls `close`.
  return nav.show<void>(
    'dialog',
    (close) => (
      <div data-theme="light" className={css.card}>
        <h2>{title}</h2>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard has to be able to scroll it. */}
        <div className={css.body} tabIndex={0}>
          {paragraphs.map((paragraph) => (
            <p key={paragraph}>{paragraph}</p>
          ))}
        </div>
        <Button onClick={() => close()}>我知道了</Button>
      </div>
    ),
    { dismissible: false, barrier: '#00000099', label: title },
  );
}

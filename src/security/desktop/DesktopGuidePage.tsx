/*
 * Explains how to sign in on a computer and leads straight to the scanner. The steps are fixed
 * texts, each distinct, as they also serve as list keys.
 */
import { nav } from '@/nav';
import { Button, ScreenIcon } from '@/ui';
import { Notice } from '../Notice';
import css from './DesktopGuidePage.module.css';

const steps = [
  '在电脑上打开澜朵电脑版，登录页会显示二维码。',
  '点击下方“扫一扫”，对准电脑上的二维码。',
  '在手机上确认登录，消息即会在两端同步。',
  '要退出时，点击消息列表顶部的“已登录Windows电脑”。',
];

export default function DesktopGuidePage() {
  return (
    <Notice
      title="澜朵电脑版"
      icon={ScreenIcon}
      iconColor="var(--vemo-brand)"
      heading="在电脑上使用澜朵"
      text="手机扫码即可登录，无需输入密码。"
      buttons={<Button onClick={() => void scan()}>扫一扫</Button>}
    >
      <ol className={css.steps}>
        {steps.map((step) => (
          <li key={step}>{step}</li>
        ))}
      </ol>
    </Notice>
  );
}

async function scan(): Promise<void> {
  // The scanner can close with 'my_qr', and then the user's own code is opened next. Other results
  // need nothing more here.
  if ((await nav.open('scan')) === 'my_qr') await nav.open('my-qr');
}

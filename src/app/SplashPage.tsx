import { useEffect, useEffectEvent } from 'react';
import { systemClock } from '@/base';
import { whenIdle } from '@/platform';
import { AppLogo } from '@/ui';
import { withMembership } from './membership';
import css from './SplashPage.module.css';

const shownMs = 1600;

export function SplashPage({ onDone }: { onDone: () => void }) {
  const done = useEffectEvent(onDone);
  useEffect(() => systemClock.after(shownMs, () => done()), []);
  useEffect(() => {
    whenIdle(() => void withMembership(({ inviteStore }) => inviteStore.captureFromClipboardOnce()));
  }, []);
  return (
    <div className={css.page}>
      <div className={css.block}>
        <AppLogo size={88} radius={20} />
        <h1>澜朵</h1>
        <p>连接每一次心动</p>
      </div>
    </div>
  );
}

/*
 * Shows a red packet as a dialog and resolves once the user has decided: true after tapping 開 and
 * waiting for the spin, false after the close button. It claims nothing itself; the caller does
 * that with the result. From the tap on, both buttons are disabled, so the decision cannot be
 * changed during the spin.
 */
import { useEffect, useState } from 'react';
import { systemClock } from '@/base';
import { nav, usePage } from '@/nav';
import { CloseIcon, VemoAvatar } from '@/ui';
import css from './askToOpen.module.css';
import type { RedPacketView } from './RedPacketClaimFlow';
import { RedPacketCover } from './RedPacketCover';

const spinMs = 1400;

/** Shows a closed red packet. True when it was opened. */
export function askToOpen(packet: RedPacketView): Promise<boolean | undefined> {
  // Not dismissible from outside, so the user answers with one of the dialog's own buttons.
  return nav.show<boolean>('dialog', () => <ClosedPacket {...packet} />, {
    dismissible: false,
    barrier: '#0000008a',
    label: `${packet.senderName}发出的红包`,
  });
}

function ClosedPacket({ senderName, senderAvatar, greeting }: RedPacketView) {
  const page = usePage<boolean>();
  const [isOpening, setOpening] = useState(false);
  // The tap only sets the flag; this effect then blocks closing and starts the timer. Returning
  // what after gives back makes it the effect's cleanup, so a dialog removed early does not close
  // later.
  useEffect(() => {
    if (!isOpening) return;
    page.setCloseGuard(() => false);
    return systemClock.after(spinMs, () => page.close(true));
  }, [isOpening, page]);
  return (
    <div className={css.box}>
      <div className={css.packet}>
        <RedPacketCover className={css.cover} />
        <div className={css.words}>
          <p className={css.sender}>
            <VemoAvatar name={senderName} avatar={senderAvatar} size={22} />
            <span>{senderName}发出的红包</span>
          </p>
          <p className={css.greeting}>{greeting || '恭喜发财，大吉大利'}</p>
        </div>
        <button
          type="button"
          className={`${css.open} ${isOpening ? css.opening : ''}`}
          aria-label="开红包"
          disabled={isOpening}
          onClick={() => setOpening(true)}
        >
          開
        </button>
      </div>
      <button
        type="button"
        className={css.close}
        aria-label="关闭"
        disabled={isOpening}
        onClick={() => page.close(false)}
      >
        <CloseIcon size={22} />
      </button>
    </div>
  );
}

/*
 * Shows a sheet with the given channels and a way to manage the cards. Each button closes the
 * sheet with its own value, which settles the promise: the chosen channel, "manage", or undefined
 * from the close button. The caller does whatever follows.
 */
import { nav } from '@/nav';
import { BankCardIcon, CheckIcon, CloseIcon } from '@/ui';
import { type PayChannel, PayChannelIcon } from './PayChannel';
import css from './showPayChannelPicker.module.css';

/** Lets the user choose one of the cards, or "manage" to see to the cards themselves. */
export function showPayChannelPicker(
  channels: readonly PayChannel[],
  selected: PayChannel | undefined,
): Promise<PayChannel | 'manage' | undefined> {
  const title = '选择到账银行卡';
  // The tick goes by id, so a selected channel from an earlier list still matches, and undefined
  // matches none. With no channels the sheet still offers "manage".
  return nav.show<PayChannel | 'manage'>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        <header>
          <h2>{title}</h2>
          <button type="button" className={css.close} aria-label="关闭" onClick={() => close()}>
            <CloseIcon size={20} />
          </button>
        </header>
        <div className={css.list}>
          {channels.length === 0 && <p>暂无可用方式</p>}
          {channels.map((channel) => (
            <button key={channel.id} type="button" onClick={() => close(channel)}>
              <PayChannelIcon channel={channel} size={36} />
              <span>
                {channel.name}
                {channel.last4 && <small>尾号 {channel.last4}</small>}
              </span>
              {channel.id === selected?.id && <CheckIcon size={20} color="var(--vemo-brand)" />}
            </button>
          ))}
        </div>
        <button type="button" className={css.manage} onClick={() => close('manage')}>
          <BankCardIcon size={22} />
          管理银行卡
        </button>
      </div>
    ),
    { label: title },
  );
}

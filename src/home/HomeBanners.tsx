import { useStore } from '@/base';
import { nav } from '@/nav';
import { imClient, pcSessionStore } from '@/session';
import { RefreshIcon, ScreenIcon, WarningIcon } from '@/ui';
import css from './HomeBanners.module.css';

export function DisconnectBanner() {
  const isShown = useStore(imClient, () => imClient.shouldShowDisconnectBanner);
  const isTrying = useStore(imClient, (state) => state.connecting);
  if (!isShown) return null;
  return (
    <button
      type="button"
      className={`${css.banner} ${css.warning}`}
      aria-busy={isTrying}
      onClick={() => void imClient.reconnectNow()}
    >
      <WarningIcon size={18} />
      <span>消息服务未连接，点此重连</span>
      <RefreshIcon size={18} />
    </button>
  );
}

export function PcLoggedInBanner() {
  const isOnline = useStore(pcSessionStore, (state) => state.online);
  if (!isOnline) return null;
  const open = async () => {
    await nav.open('pc-devices');
    await pcSessionStore.refresh();
  };
  return (
    <button type="button" className={css.banner} onClick={() => void open()}>
      <ScreenIcon size={18} />
      <span>已登录Windows电脑</span>
    </button>
  );
}

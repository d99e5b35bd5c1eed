import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { longToastMs, useStore } from '@/base';
import { vipStore } from '@/membership';
import { nav, type RouteName, useReturn } from '@/nav';
import { imApi } from '@/service';
import { featureFlags, imClient, sessionController, sessionSlots } from '@/session';
import {
  DiscoverPullPicture,
  GiftIcon,
  SettingsIcon,
  ShieldIcon,
  StarIcon,
  UploadIcon,
  VemoCellGroup,
  VemoPullRefresh,
  VemoToast,
  WalletIcon,
} from '@/ui';
import { meSlots } from '../meSlots';
import { IdentityStatus } from './IdentityStatus';
import { MeTile, ProfileHeader, VipRow } from './rows';

/** Routes without parameters. */
type PlainRoute = Extract<
  RouteName,
  | 'buy-vip'
  | 'export-records'
  | 'favorites'
  | 'invite-reward'
  | 'my-moments'
  | 'my-qr'
  | 'real-name-auth'
  | 'service-hub'
>;

/** The home's last tab: who the user is, and the ways to what is theirs. */
export default function MePage({ isCurrent }: { isCurrent: boolean }) {
  const session = useStore(sessionController, (state) => state.session);
  const { isVip } = useStore(vipStore, (state) => state);
  useStore(featureFlags, (state) => state);
  const exportCount = useSyncExternalStore(meSlots.exportRecords.subscribe, () =>
    meSlots.exportRecords.count(),
  );
  const [identity] = useState(() => new IdentityStatus(imApi, () => sessionController.myUid));
  useStore(identity, (state) => state);
  const uid = session?.id ?? 0;

  useEffect(() => {
    if (uid > 0) void meSlots.exportRecords.load(uid, false);
  }, [uid]);
  // Asked for ahead of the first look, and then each time that the tab comes into sight.
  const isNew = useRef(true);
  useEffect(() => {
    if (isCurrent || isNew.current) renew(identity);
    isNew.current = false;
  }, [isCurrent, identity]);
  useReturn(() => isCurrent && renew(identity));
  const isLinkUp = useStore(imClient, () => imClient.isUp);
  useEffect(() => {
    if (isLinkUp && identity.hasFailed) void identity.load();
  }, [isLinkUp, identity]);

  const refresh = () =>
    Promise.all([
      sessionController.refreshProfile(),
      sessionController.refreshHome(),
      vipStore.reload(),
      identity.load(),
      uid > 0 && meSlots.exportRecords.load(uid, true),
    ]);
  const openExports = async () => {
    if (uid < 1) return VemoToast.show('请先登录后查看导出记录', longToastMs);
    await openFeature('me_export_records', 'export-records');
  };

  const shows = (key: string) => featureFlags.visible(key);
  return (
    <VemoPullRefresh onRefresh={refresh}>
      <ProfileHeader
        name={session ? session.nickname || session.username : '未登录'}
        account={session?.parleyId.trim() || '-'}
        signature={session?.sign.trim() ?? ''}
        avatar={session?.avatar ?? ''}
        isVip={isVip === true}
        onTap={() => void nav.open('profile-edit')}
        onQrTap={shows('me_qr') ? () => void openFeature('me_qr', 'my-qr') : undefined}
      />
      {shows('me_vip') && (
        <VipRow
          isVip={isVip}
          expireText={vipStore.expireText}
          onTap={() => void openFeature('me_vip', 'buy-vip')}
        />
      )}
      {shows('me_invite_reward') && (
        <VemoCellGroup margin="8px 0 0">
          <MeTile
            icon={GiftIcon}
            color="#fa5151"
            title="邀请奖励"
            feature="me_invite_reward"
            onTap={() => void openFeature('me_invite_reward', 'invite-reward')}
          />
        </VemoCellGroup>
      )}
      {(shows('me_wallet') || shows('me_real_name')) && (
        <VemoCellGroup margin="8px 0 0">
          {shows('me_wallet') && (
            <MeTile
              icon={WalletIcon}
              color="#07c160"
              title="服务"
              feature="me_wallet"
              onTap={() => void openServices()}
            />
          )}
          {shows('me_real_name') && (
            <MeTile
              icon={ShieldIcon}
              color="#10aeff"
              title="实名认证"
              feature="me_real_name"
              value={identity.label}
              onTap={() => void openFeature('me_real_name', 'real-name-auth')}
            />
          )}
        </VemoCellGroup>
      )}
      {['me_favorites', 'me_export_records', 'me_moments'].some(shows) && (
        <VemoCellGroup margin="8px 0 0">
          {shows('me_favorites') && (
            <MeTile
              icon={StarIcon}
              color="#fa9d3b"
              title="收藏"
              feature="me_favorites"
              onTap={() => void openFeature('me_favorites', 'favorites')}
            />
          )}
          {shows('me_export_records') && (
            <MeTile
              icon={UploadIcon}
              color="#576b95"
              title="导出记录"
              feature="me_export_records"
              value={exportCount < 1 ? '聊天导出' : `${exportCount}条`}
              onTap={() => void openExports()}
            />
          )}
          {shows('me_moments') && (
            <MeTile
              icon={DiscoverPullPicture}
              title="澜朵圈"
              feature="me_moments"
              onTap={() => void openFeature('me_moments', 'my-moments')}
            />
          )}
        </VemoCellGroup>
      )}
      <VemoCellGroup margin="8px 0 0">
        <MeTile icon={ShieldIcon} color="#07c160" title="平台资质" onTap={() => void nav.open('about')} />
        <MeTile icon={SettingsIcon} color="#10aeff" title="设置" onTap={() => void nav.open('settings')} />
      </VemoCellGroup>
      <div style={{ height: 32 }} />
    </VemoPullRefresh>
  );
}

/** What may have changed on other pages and devices. */
function renew(identity: IdentityStatus): void {
  void vipStore.reload();
  void identity.load();
}

async function openFeature(key: string, route: PlainRoute): Promise<void> {
  if (featureFlags.allow(key)) await nav.open(route);
}

async function openServices(): Promise<void> {
  if (!featureFlags.allow('me_wallet')) return;
  if (!(await sessionSlots.blockIfMinorMode((message) => VemoToast.show(message, longToastMs))))
    await nav.open('service-hub');
}

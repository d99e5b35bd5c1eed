/*
 * Draws the signed-in user's own code for others to scan and add them. Name, id and account from
 * the session go into both the payload and the share text, while QrCardPage handles copying,
 * saving and the way to the scanner.
 */
import { useStore } from '@/base';
import { nav } from '@/nav';
import { sessionController } from '@/session';
import { VemoAvatar } from '@/ui';
import { QrCardPage } from './QrCardPage';
import { buildUserQrPayload, buildUserShareInviteText } from './userQrPayload';

export default function MyQrCodePage() {
  const session = useStore(sessionController, (state) => state.session);
  const { id = 0, username = '', avatar = '', parleyId: account = '' } = session ?? {};
  const name = session?.nickname || username;
  // The card's heading and number have fallbacks of their own, but the builders get the name and
  // account as they are, even when empty.
  return (
    <QrCardPage
      title="我的二维码"
      payload={buildUserQrPayload(name, id, account)}
      shareText={buildUserShareInviteText(name, id, account)}
      owner={
        <>
          <VemoAvatar name={name} avatar={avatar} size={52} />
          <div>
            <h3>{name || '澜朵'}</h3>
            澜朵号：{account || id}
            <small>扫码加我澜朵～</small>
          </div>
        </>
      }
      logo={<VemoAvatar name={name} avatar={avatar} size={40} />}
      fileName="my_qr"
      onScan={() => void nav.open('scan')}
    />
  );
}

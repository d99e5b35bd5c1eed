import { useStore } from '@/base';
import { buildInviteCode } from '@/membership';
import { AppConfig } from '@/service';
import { sessionController } from '@/session';
import { VemoAvatar } from '@/ui';
import { QrCardPage } from './QrCardPage';

/** What the user shows or sends to people who don't have the app yet. */
export default function InvitePosterPage() {
  const session = useStore(sessionController, (state) => state.session);
  const { id = 0, username = '', avatar = '' } = session ?? {};
  const name = session?.nickname || username;
  const code = buildInviteCode(id);
  const link = `${AppConfig.apiBase}/?invite=${code}`;
  return (
    <QrCardPage
      title="推广海报"
      payload={link}
      shareText={`${name}邀请你一起用澜朵聊天，邀请码 ${code}，点击加入：${link}`}
      owner={
        <>
          <VemoAvatar name={name} avatar={avatar} size={52} />
          <div>
            <h3>{name}</h3>
            邀请你加入澜朵
            <small>邀请码 {code}</small>
          </div>
        </>
      }
      logo={<VemoAvatar name={name} avatar={avatar} size={40} />}
      fileName="invite"
    />
  );
}

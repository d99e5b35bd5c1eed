/*
 * Draws the signed-in user's invitation as a card with a code and a text to copy. The session
 * supplies the id and name from which link, text and invite code are built, and QrCardPage does
 * the copying and saving.
 */
import { useStore } from '@/base';
import { buildInviteCode, buildInviteLink, buildInviteText } from '@/membership';
import { sessionController } from '@/session';
import { VemoAvatar } from '@/ui';
import { QrCardPage } from './QrCardPage';

/** What the user shows or sends to people who don't have the app yet. */
export default function InvitePosterPage() {
  const session = useStore(sessionController, (state) => state.session);
  const { id = 0, username = '', avatar = '' } = session ?? {};
  // An empty nickname also falls back to the username, which ?? would not do.
  const name = session?.nickname || username;
  return (
    <QrCardPage
      title="推广海报"
      payload={buildInviteLink(id)}
      shareText={buildInviteText(id, name)}
      owner={
        <>
          <VemoAvatar name={name} avatar={avatar} size={52} />
          <div>
            <h3>{name}</h3>
            邀请你加入澜朵
            <small>邀请码 {buildInviteCode(id)}</small>
          </div>
        </>
      }
      logo={<VemoAvatar name={name} avatar={avatar} size={40} />}
      fileName="invite"
    />
  );
}

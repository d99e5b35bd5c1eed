import type { ParamsOf } from '@/nav';
import { GroupAvatar } from '@/ui';
import { buildGroupQrPayload, buildGroupShareInviteText } from './groupQrPayload';
import { QrCardPage } from './QrCardPage';

const closed = {
  hint: '群主已关闭二维码进群，口令暂不可用',
  shareText: '可在群管理中开启「允许二维码进群」后，再分享群口令。',
  notice: '群主已关闭\n二维码进群',
};

export default function GroupQrCodePage({ group }: ParamsOf<'group-qr'>) {
  const { groupId, avatar } = group;
  const name = group.name || '群聊';
  return (
    <QrCardPage
      title="群二维码"
      payload={group.allowQrJoin ? buildGroupQrPayload(groupId, group.name) : undefined}
      shareText={buildGroupShareInviteText(groupId, name)}
      closed={closed}
      owner={
        <>
          <GroupAvatar name={name} avatar={avatar} size={52} />
          <div>
            <h3 data-group>{name}</h3>
            扫码加入澜朵群聊～
          </div>
        </>
      }
      logo={<GroupAvatar name={name} avatar={avatar} size={40} />}
      fileName={`group_qr_${groupId.replace(/\W/g, '')}`}
    />
  );
}

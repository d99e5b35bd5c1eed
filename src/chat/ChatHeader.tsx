import { useStore } from '@/base';
import { usePage } from '@/nav';
import { FileTransferHelper, imClient } from '@/session';
import { AppBar, AppBarButton, MoreIcon, VideoIcon } from '@/ui';
import css from './ChatHeader.module.css';
import type { ChatScroll } from './ChatScroll';
import type { ChatStore } from './ChatStore';
import { chatSlots } from './chatSlots';

export function ChatHeader({ chat, scroll }: { chat: ChatStore; scroll: ChatScroll }) {
  const page = usePage();
  const memberCount = useStore(chat, ({ group }) => group.memberCount || group.members.size);
  const isUp = useStore(imClient, () => imClient.isUp);
  const { showCallSheet } = chatSlots;
  const { isGroup, isSelfLike, isFileHelper, target } = chat;

  const openDetail = async () => {
    const msgId = await chat.openDetail();
    if (msgId) await scroll.show(msgId);
  };
  return (
    <div className={css.header}>
      <AppBar
        onBack={() => page.close()}
        title={
          <>
            {isFileHelper ? FileTransferHelper.title : target.title}
            {isGroup && memberCount > 0 && `(${memberCount})`}
            {!isUp && <small className={css.status}>连接中…</small>}
          </>
        }
        actions={
          <>
            {showCallSheet && !isGroup && !isSelfLike && (
              <AppBarButton aria-label="音视频通话" onClick={() => showCallSheet(chat)}>
                <VideoIcon />
              </AppBarButton>
            )}
            <AppBarButton aria-label={isGroup ? '群设置' : '聊天详情'} onClick={openDetail}>
              <MoreIcon />
            </AppBarButton>
          </>
        }
      />
    </div>
  );
}

import { useState } from 'react';
import { useStore } from '@/base';
import { conversationList } from '@/session';
import { Button, ChatsIcon, NoNetworkIcon, Spinner, VemoEmpty } from '@/ui';
import css from './NoConversations.module.css';

interface NoConversationsProps {
  openContacts: () => void;
  reload: () => Promise<void>;
}

export function NoConversations({ openContacts, reload }: NoConversationsProps) {
  const error = useStore(conversationList, (state) => state.homeError);
  const isLoading = useStore(conversationList, (state) => state.isHomeLoading);
  const [isReloading, setReloading] = useState(false);
  const tryAgain = () => {
    setReloading(true);
    void reload().finally(() => setReloading(false));
  };
  if (isLoading)
    return (
      <div className={css.loading}>
        <Spinner />
      </div>
    );
  return (
    <div className={css.box}>
      {error ? (
        <VemoEmpty
          icon={NoNetworkIcon}
          title="暂时无法加载会话"
          sub={`${error}\n\n聊天记录在服务器上不会因改名而删除，服务恢复后会自动显示。`}
          action={
            <Button look="text" className={css.button} isBusy={isReloading} onClick={tryAgain}>
              重新加载
            </Button>
          }
        />
      ) : (
        <VemoEmpty
          icon={ChatsIcon}
          title="暂无会话"
          sub="去通讯录加好友开始聊天"
          action={
            <Button look="text" className={css.button} onClick={openContacts}>
              去通讯录
            </Button>
          }
        />
      )}
    </div>
  );
}

/*
 * Offers a sheet for a whole record and then forwards or keeps it as a single message. That is the
 * message the record was opened with or, without one, a message that messageOf builds. A built one
 * can be forwarded, but keep turns it down by the prefix of its id.
 */
import { nav, type ParamsOf } from '@/nav';
import { ChatMessage, imApi } from '@/service';
import { FolderIcon, ShareIcon, VemoToast } from '@/ui';
import { ForwardActionSheet } from '../send/ForwardActionSheet';
import { hashOf } from './hashOf';
import css from './showRecordActions.module.css';

/**
 * Marks ids made on this device. messageOf writes the prefix and keep looks for it, so both must
 * use the same one.
 */
const ownIds = 'local_';

/** Lets the user forward or keep a record as a whole. */
export async function showRecordActions(record: ParamsOf<'chat-history'>): Promise<void> {
  const chosen = await nav.show<'forward' | 'keep'>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        <button type="button" onClick={() => close('forward')}>
          <ShareIcon color="var(--vemo-brand)" />
          转发
        </button>
        <button type="button" onClick={() => close('keep')}>
          <FolderIcon />
          收藏
        </button>
        <button type="button" className={css.cancel} onClick={() => close()}>
          取消
        </button>
      </div>
    ),
    { label: '聊天记录操作' },
  );
  // Cancelling closes the sheet without a value, and nothing happens.
  if (!chosen) return;
  const message = record.message ?? messageOf(record);
  const { conversationId: excludeConversationId } = record;
  if (chosen === 'forward') await ForwardActionSheet.show(message, { excludeConversationId });
  else await keep(message, record.title);
}

async function keep(message: ChatMessage, sourceName: string): Promise<void> {
  const { msgId, msgType, content, fromUid, conversationId, previewText: preview } = message;
  if (msgId.startsWith(ownIds)) return VemoToast.showSnackBar('请从聊天中长按转发后的记录进行收藏');
  // The watch starts before the request, so that the outcome is told only if isShown still holds
  // when the answer arrives.
  const isShown = nav.watchTopPage();
  const tell = (text: string) => isShown() && VemoToast.showSnackBar(text);
  try {
    await imApi.addFavorite({ msgId, msgType, content, fromUid, conversationId, preview, sourceName });
    tell('已收藏');
  } catch (error) {
    // A failure ends here as a snack bar text; the caller sees the promise resolve either way.
    tell(String(error));
  }
}

/** The message that a record from elsewhere would be in. */
function messageOf({ title, items }: ParamsOf<'chat-history'>): ChatMessage {
  // Hashing the title gives the same record the same id each time it is opened.
  return new ChatMessage({
    msgId: `${ownIds}history_${hashOf(title)}`,
    msgType: 'chat_history',
    content: { title, source_chat_type: 'private', items: [...items] },
  });
}

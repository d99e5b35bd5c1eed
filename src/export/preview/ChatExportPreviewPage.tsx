/*
 * Lists the messages of a draft and leads on to the settings page. The same draft object is handed
 * on, not a copy, and the settings write the user's choices into it. The record that the settings
 * page closes with becomes this page's own result, so whoever opened the preview receives the
 * finished export.
 */
import { VemoChatLinkifyText } from '@/bubbles';
import { nav, usePage } from '@/nav';
import { type ChatMessage, MediaUrl } from '@/service';
import { AppBarButton, Page, VemoAvatar, VemoCachedNetImage } from '@/ui';
import { avatarOf, type ChatExportDraft, displayName, formats } from '../draft/ChatExportDraft';
import { messageBody } from '../draft/messageBody';
import type { CourseRecord } from '../records/CourseRecord';
import css from './ChatExportPreviewPage.module.css';
import { ChatExportSettingsPage } from './ChatExportSettingsPage';

/** The messages that are going to be exported, much as they will look. */
export default function ChatExportPreviewPage({ draft: given }: { draft: object }) {
  // The cast checks nothing at run time; the caller has to pass a real draft.
  const draft = given as ChatExportDraft;
  const page = usePage<CourseRecord>();
  const goOn = async () => {
    const record = await nav.show<CourseRecord>('page', () => <ChatExportSettingsPage draft={draft} />);
    // When the settings end without a record, the preview stays open and the user can go on again
    // with the same draft.
    if (record) page.close(record);
  };
  return (
    <Page
      title={`导出${formats[draft.format].label}`}
      actions={
        <AppBarButton className={css.next} onClick={() => void goOn()}>
          下一步
        </AppBarButton>
      }
      background="#ededed"
    >
      {/* Its colours are those of the file, whatever the theme. */}
      <ol className={css.list} data-theme="light">
        {draft.messages.map((message) => (
          <li key={message.msgId}>
            <Row message={message} draft={draft} />
          </li>
        ))}
      </ol>
    </Page>
  );
}

function Row({ message, draft }: { message: ChatMessage; draft: ChatExportDraft }) {
  const { myUid, isGroup } = draft;
  const { fromUid } = message;
  const text = messageBody(message, myUid);
  // Decided before the kind of content, so a recalled picture becomes a line of text and its image
  // isn't loaded.
  if (message.isSystem || message.isRecalled) return <p className={css.notice}>{text}</p>;
  const isOwn = fromUid === myUid;
  // Needed for own messages too: the avatar takes it, though the line above the bubble shows only
  // for others in a group.
  const name = displayName(draft, fromUid);
  return (
    <div className={`${css.row} ${isOwn ? css.own : ''}`}>
      <VemoAvatar name={name} avatar={avatarOf(draft, fromUid)} size={40} />
      <div className={css.column}>
        {isGroup && !isOwn && <p className={css.name}>{name}</p>}
        {message.isImage ? (
          <Picture url={MediaUrl.resolve(message.mediaUrl)} />
        ) : (
          <div className={css.bubble}>
            <VemoChatLinkifyText text={text} />
          </div>
        )}
      </div>
    </div>
  );
}

function Picture({ url }: { url: string }) {
  // A message without an address gets the same words that the image component is given for errors.
  if (!url) return '[图片]';
  return <VemoCachedNetImage url={url} width={160} height={160} className={css.picture} error="[图片]" />;
}

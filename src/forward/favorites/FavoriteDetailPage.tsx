/*
 * Shows one favourite in full: a picture or video as a button that opens the viewer, and whatever
 * else as text with its links made live. The footer is the one that the cards use.
 */
import { firstOf, intOf, textOf } from '@/base';
import { VemoChatLinkifyText } from '@/bubbles';
import { openPictures, openVideo } from '@/media';
import { ChatMessage } from '@/service';
import { Page, PlayIcon, VemoCachedNetImage } from '@/ui';
import { chatOf } from '../content/FavoriteForward';
import { Footer } from './cardBodies';
import css from './FavoriteDetailPage.module.css';
import { contentOf, type Favorite, idOf, kindOf, mediaUrlOf } from './favorite';

/** One favourite that is no record of a chat. */
export function FavoriteDetailPage({ item }: { item: Favorite }) {
  return (
    <Page title="收藏详情">
      <div className={css.card}>
        <Content item={item} />
        <Footer item={item} />
      </div>
    </Page>
  );
}

function Content({ item }: { item: Favorite }) {
  const url = mediaUrlOf(item);
  // Without an address there is nothing to open, so even an image or video is shown as text. Files
  // and voice notes reach the text below in any case.
  const kind = url ? kindOf(item) : 'text';
  if (kind === 'image') {
    const open = () => openPictures({ urls: [url], imageMessages: [messageOf(item)] });
    return (
      <button type="button" className={css.picture} aria-label="图片" onClick={() => void open()}>
        <VemoCachedNetImage url={url} width="100%" fit="contain" />
      </button>
    );
  }
  if (kind === 'video')
    return (
      <button type="button" className={css.video} aria-label="视频" onClick={() => void openVideo({ url })}>
        <PlayIcon size={56} />
      </button>
    );
  // The ?? covers content that has neither key; the || in the next line also covers a text that is
  // there but empty. Both end at the preview.
  const text = textOf(firstOf(contentOf(item), 'text', 'content') ?? item.preview);
  return <VemoChatLinkifyText className={css.text} text={text || textOf(item.preview)} />;
}

/** The message of the picture, for the viewer. */
function messageOf(item: Favorite): ChatMessage {
  // Also stands in as msgId when the favourite has no message id of its own, so the viewer gets an
  // id either way.
  const clientMsgId = `fav_${idOf(item)}`;
  return new ChatMessage({
    msgId: textOf(item.msg_id).trim() || clientMsgId,
    clientMsgId,
    fromUid: intOf(item.from_uid),
    msgType: 'image',
    content: contentOf(item),
    createdAt: textOf(item.created_at),
    ...chatOf(textOf(item.conversation_id)),
  });
}

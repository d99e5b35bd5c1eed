/*
 * Turns a moment into what leaves the feed: text and pictures for the share sheet, or a card for
 * chats. `openShareSheet` shows what `shareContentFor` builds, and its in-app choice leads through
 * `shareToAppFriends` to `buildCardContent`. Both forms take their pictures from `imageUrlsOf`, so
 * they agree on which comes first.
 */
import { cutText, firstOf, type JsonMap, textOf } from '@/base';
import { AppConfig, MediaUrl, mostMomentPictures } from '@/service';
import { shareSlots, type VemoShareContent, VemoShareSheet, VemoToast } from '@/ui';
import { authorName, momentIdOf, uidOf, userIn } from '../model/readMoment';

const longestExcerpt = 200;

export const MomentShareHelper = {
  /** Lets the moment leave the feed. Ends when the sheet has closed. */
  openShareSheet(moment: JsonMap): Promise<void> {
    return VemoShareSheet.show(MomentShareHelper.shareContentFor(moment));
  },

  shareContentFor(moment: JsonMap): VemoShareContent {
    const imageUrls = MomentShareHelper.imageUrlsOf(moment);
    // Other apps take no other characters for sure.
    const id = momentIdOf(moment).replace(/[^\w-]/g, '');
    // Without pictures `imageUrl` is undefined. An id of which no character is left gives an empty
    // file name, not 'moment_.jpg'.
    return {
      imageUrl: imageUrls[0],
      imageUrls,
      text: MomentShareHelper.buildShareText(moment),
      fileName: id && `moment_${id}.jpg`,
      onShareInApp: () => MomentShareHelper.shareToAppFriends(moment),
    };
  },

  /** Lets the user choose chats and sends the moment there as a card. */
  async shareToAppFriends(moment: JsonMap): Promise<void> {
    // Checked before the user chooses chats, because a card without an id could not be opened
    // there.
    if (!momentIdOf(moment)) return VemoToast.show('动态无效，无法分享');
    const doneText = (chats: number) => (chats === 1 ? '已分享给好友' : `已分享到 ${chats} 个聊天`);
    const content = MomentShareHelper.buildCardContent(moment);
    await shareSlots.forward({ card: { msgType: 'moment_share', content, doneText } });
  },

  buildCardContent(moment: JsonMap): JsonMap {
    const text = textOf(moment.content).trim();
    const imageUrls = MomentShareHelper.imageUrlsOf(moment);
    const user = userIn(moment.user);
    // The author's own id goes first. One that isn't positive gives way to the moment's: `id: 0`
    // with `user_id: 7` gives 7.
    const uid = uidOf(firstOf(user, 'user_id', 'id'));
    return {
      moment_id: momentIdOf(moment),
      user_id: uid > 0 ? uid : uidOf(moment.user_id),
      nickname: authorName(moment).trim(),
      avatar: textOf(user.avatar).trim(),
      content: text.length > longestExcerpt ? `${cutText(text, longestExcerpt)}…` : text,
      thumb: imageUrls[0] ?? textOf(firstOf(moment, 'thumb', 'cover')).trim(),
      image_count: imageUrls.length,
      location: textOf(moment.location).trim(),
    };
  },

  /** The addresses of the first nine pictures, each once. */
  imageUrlsOf({ images }: JsonMap): string[] {
    const urls = (Array.isArray(images) ? images : []).map((image) => MediaUrl.resolve(textOf(image)));
    // The cut comes last, so blank and repeated entries don't use up any of the nine places.
    return [...new Set(urls.filter(Boolean))].slice(0, mostMomentPictures);
  },

  buildShareText(moment: JsonMap): string {
    const name = authorName(moment).trim();
    const content = textOf(moment.content).trim();
    const location = textOf(moment.location).trim();
    return [
      name ? `【澜朵圈 · ${name}】` : '【澜朵圈】',
      ...(content ? [content] : []),
      ...(location ? [`📍 ${location}`] : []),
      '',
      `来自 澜朵 · ${AppConfig.apiBase}`,
    ].join('\n');
  },
};

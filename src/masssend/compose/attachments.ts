import { errorText, type JsonMap } from '@/base';
import type { CustomSticker } from '@/bubbles';
import { userCardOf } from '@/directory';
import { FavoriteForward } from '@/forward';
import { materializeLocalFile, openAlbumPicker, openCamera, photoLibrary } from '@/media';
import { nav } from '@/nav';
import type { LocalFile } from '@/platform';
import { pickDocument } from '@/sendmedia';
import { friendList } from '@/session';
import { VemoToast } from '@/ui';
import type { NewItem } from '../sending/MassSender';
import { MassSendItem } from '../sending/MassSendRecord';
import { pickRecord } from './pickRecord';

const mostPictures = 9;
const mostCards = 20;

/** What lets the user choose messages to attach. None when they leave without. */
export const attachments = {
  async album(): Promise<NewItem[]> {
    const picked = await openAlbumPicker(mostPictures);
    const items: NewItem[] = [];
    for (const one of picked ?? []) {
      try {
        const { file, editedFile, isVideo, seconds } = await materializeLocalFile(one, photoLibrary);
        items.push(mediaItem(editedFile ?? file!, isVideo, seconds));
      } catch (error) {
        VemoToast.show(errorText(error));
      }
    }
    return items;
  },

  async camera(): Promise<NewItem[]> {
    const capture = await openCamera();
    return capture ? [mediaItem(capture.file, capture.isVideo, capture.seconds)] : [];
  },

  async file(): Promise<NewItem[]> {
    const document = await pickDocument();
    return document ? [itemOf('file', 'file', document.content, document.main)] : [];
  },

  async location(): Promise<NewItem[]> {
    const place = await nav.open('location-pick');
    return place ? [itemOf('loc', 'location', place)] : [];
  },

  async card(): Promise<NewItem[]> {
    const friends = writableFriends();
    const ids = await nav.open('contact-picker', { title: '选择名片', friends, maxSelect: mostCards });
    return (ids ?? [])
      .flatMap((chosen) => friends.find(({ id }) => id === chosen) ?? [])
      .map((friend) => itemOf('card', 'user_card', userCardOf(friend)));
  },

  async favorite(): Promise<NewItem[]> {
    const favorite = await nav.open('favorite-picker', { targetName: '群发助手' });
    if (!favorite) return [];
    const message = FavoriteForward.toChatMessage(favorite);
    if (message) return [itemOf('fav', message.msgType, { ...message.content })];
    VemoToast.show('该收藏无法发送');
    return [];
  },

  async chatHistory(): Promise<NewItem[]> {
    const record = await pickRecord();
    return record ? [itemOf('history', 'chat_history', record)] : [];
  },
};

export function stickerItem({ url, path, name, size }: CustomSticker): NewItem {
  return itemOf('sticker', 'image', { url, path, name, size });
}

/** The friends who get what the user writes. */
export function writableFriends() {
  return friendList.state.friends.filter(({ id, status }) => id > 0 && status !== 'black');
}

const mediaItem = (file: LocalFile, isVideo: boolean, seconds: number) =>
  isVideo ? itemOf('vid', 'video', { duration: seconds }, file) : itemOf('img', 'image', {}, file);

let lastId = 0;

function itemOf(kind: string, msgType: string, content: JsonMap, file?: LocalFile): NewItem {
  // Microseconds, and never the same twice.
  lastId = Math.max(Date.now() * 1000, lastId + 1);
  return {
    id: `${kind}_${lastId}`,
    msgType,
    content,
    preview: MassSendItem.previewOf(msgType, content),
    ...(file && { file }),
  };
}

import { errorText, firstOf, textOf } from '@/base';
import { type ImageCodec, imageCodec, type LocalFile, recodePicture } from '@/platform';
import { type ImApiService, imApi } from '@/service';
import { sessionEpoch } from '@/session';
import { type CustomStickerStore, customStickerStore } from './CustomStickerStore';

interface UploadParts {
  codec: ImageCodec;
  api: Pick<ImApiService, 'uploadImage'>;
  store: Pick<CustomStickerStore, 'add'>;
}

const appParts: UploadParts = { codec: imageCodec, api: imApi, store: customStickerStore };

/** Uploads a picture and keeps it as a sticker. Gives what to tell the user. Never fails. */
export async function uploadSticker(
  uid: number,
  picture: LocalFile,
  { codec, api, store }: UploadParts = appParts,
): Promise<string> {
  const epoch = sessionEpoch();
  try {
    const reply = await api.uploadImage(await withoutExcess(codec, picture));
    if (epoch !== sessionEpoch()) return '';
    const url = textOf(firstOf(reply, 'url', 'path')).trim();
    if (!url) return '上传失败';
    const isAdded = await store.add(uid, {
      url,
      path: textOf(reply.path),
      name: textOf(reply.name) || null,
      size: Number.isInteger(reply.size) ? Number(reply.size) : null,
    });
    return isAdded ? '已添加表情' : '该表情已在列表中';
  } catch (error) {
    return errorText(error);
  }
}

/** A photo shrinks a good deal. Drawings keep their clear ground, and animations move. */
async function withoutExcess(codec: ImageCodec, picture: LocalFile): Promise<LocalFile> {
  const isDrawing = /^image\/(gif|png|webp)$/.test(picture.blob.type);
  return isDrawing ? picture : recodePicture(codec, picture, { quality: 90 });
}

import { debugLog, intOf, type JsonMap, textOf } from '@/base';
import { extensionOf, imageStore, type LocalFile, localFile, videoReader, wholeSeconds } from '@/platform';
import { ApiException, type ImApiService, type ImagePrepare, MediaUrl, type OnSendProgress } from '@/service';
import type { PostFiles } from '../Post';

export interface UploadTools {
  api: Pick<ImApiService, 'uploadFile' | 'uploadImage' | 'uploadImageFile' | 'uploadVideo' | 'uploadVoice'>;
  images: ImagePrepare;
  /** Between 0 and 1. */
  onProgress: (fraction: number) => void;
  /** Tells the user what went otherwise than wished. */
  tell: (text: string) => void;
}

export interface Upload {
  msgType: string;
  /** What the message says already; the replies fill in the rest. */
  content: JsonMap;
  files: PostFiles;
  isBatch: boolean;
}

const mebibyte = 1024 * 1024;
/** What the service takes. */
const [fileLimit, voiceLimit] = [200 * mebibyte, 20 * mebibyte];
/** The largest original that goes as it is. */
const originalLimit = 18 * mebibyte;

/** Uploads what a message carries, and gives its finished content. Fails with an error whose text is for the user. */
export function uploadFiles(upload: Upload, tools: UploadTools): Promise<JsonMap> {
  if (upload.msgType === 'image') return uploadPicture(upload, tools);
  if (upload.msgType === 'video') return uploadVideo(upload, tools);
  return uploadDocument(upload, tools);
}

const needed = (file: LocalFile | undefined, missing: string): LocalFile => {
  if (!file) throw new ApiException(-2, missing);
  return file;
};

/** A file that goes as it is. A browser that can't read it would call that a failure of the network. */
async function sendable(file: LocalFile | undefined, missing: string, limit = fileLimit): Promise<LocalFile> {
  const { blob, size } = needed(file, missing);
  if (size > limit) throw new ApiException(-2, '文件过大');
  await blob
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => needed(undefined, missing));
  return file!;
}

const addressIn = (reply: JsonMap, refusal: string): string => {
  const address = textOf(reply.url) || textOf(reply.path);
  if (!address) throw new ApiException(-2, refusal);
  return address;
};

const integerOr = (value: unknown, fallback: number | null) =>
  Number.isInteger(value) ? Number(value) : fallback;
const textOrNull = (value: JsonMap[string]) => (value === undefined || value === null ? null : textOf(value));
const ifPositive = (key: string, value: number) => (value > 0 ? { [key]: value } : {});

/** Progress from one part of a longer way. */
const part =
  ({ onProgress }: UploadTools, from: number, to: number): OnSendProgress =>
  (sent, total) =>
    onProgress(from + (to - from) * (total > 0 ? sent / total : 1));

async function uploadPicture({ content, files, isBatch }: Upload, tools: UploadTools): Promise<JsonMap> {
  const { api, images, tell } = tools;
  const source = needed(files.main, '图片文件不存在，请重新拍摄或选择');
  const smaller = await images.prepareCompressed(source, { batchMode: isBatch }).catch((error) => {
    if (error instanceof ApiException) throw error;
    const isTold = error instanceof Error && error.name === 'ImagePrepareError';
    throw new ApiException(-2, isTold ? error.message : '图片压缩失败，请换一张');
  });
  const { file, isGif } = smaller;
  const hasOrigin = files.origin !== undefined && !isGif;
  const reply = await api.uploadImageFile(file, part(tools, 0, hasOrigin ? 0.3 : 1));
  const url = MediaUrl.fromUpload(reply);
  if (!url) throw new ApiException(-2, '上传失败：无图片地址');
  keepShown(url, file.blob);

  let origin = {};
  if (hasOrigin) {
    try {
      origin = await uploadOrigin(files.origin!, url, tools);
    } catch (error) {
      debugLog('[outbox]', 'origin upload skipped:', error);
      if (!isBatch) tell('原图上传失败，已发送压缩图');
    }
  }
  const extension = extensionOf(file.name);
  return {
    ...content,
    url,
    path: textOrNull(reply.path),
    name: textOrNull(reply.name) ?? (isGif ? 'image.gif' : extension === '.png' ? 'image.png' : 'image.jpg'),
    size: integerOr(reply.size, file.size),
    ...ifPositive('width', smaller.width || intOf(reply.width)),
    ...ifPositive('height', smaller.height || intOf(reply.height)),
    ...origin,
  };
}

/** What the message says of the original; nothing when the service has stored the same file for both. */
async function uploadOrigin(source: LocalFile, shownUrl: string, tools: UploadTools): Promise<JsonMap> {
  const { api, images } = tools;
  const fits = source.size > 0 && source.size <= originalLimit;
  const file = fits ? source : (await images.prepareOriginalFile(source)).file;
  const reply = await api.uploadImageFile(file, part(tools, 0.3, 1));
  const url = MediaUrl.fromUpload(reply);
  if (!url || MediaUrl.cacheKey(url) === MediaUrl.cacheKey(shownUrl)) return {};
  const path = textOf(reply.path);
  return {
    origin_url: url,
    ...(path && { origin_path: path }),
    ...ifPositive('origin_size', integerOr(reply.size, file.size) ?? 0),
  };
}

async function uploadVideo({ content, files }: Upload, tools: UploadTools): Promise<JsonMap> {
  const { api } = tools;
  const source = await sendable(files.main, '视频文件不存在');
  const reply = await api.uploadVideo(source, part(tools, 0, 0.95));
  const url = addressIn(reply, '视频上传失败');
  const facts = await readVideo(source);
  let thumb = textOf(reply.thumb).trim();
  let size = { width: intOf(reply.width) || facts.width, height: intOf(reply.height) || facts.height };
  const picture = files.thumb ?? facts.cover;
  if (!thumb && picture) {
    // A video without a cover is better than none.
    const cover = await api.uploadImage(picture).catch((): JsonMap => ({}));
    thumb = (textOf(cover.url) || textOf(cover.path)).trim();
    if (thumb) keepShown(thumb, picture.blob);
    size = { width: size.width || intOf(cover.width), height: size.height || intOf(cover.height) };
  }
  return {
    ...content,
    url,
    path: textOrNull(reply.path),
    name: textOrNull(reply.name),
    size: integerOr(reply.size, null),
    duration: facts.seconds || intOf(content.duration) || integerOr(reply.duration, 0),
    ...ifPositive('width', size.width || intOf(content.width)),
    ...ifPositive('height', size.height || intOf(content.height)),
    ...(thumb && { thumb }),
  };
}

/** What the device itself knows of the video; nothing of one that it can't play. */
async function readVideo({ blob }: LocalFile) {
  try {
    const { width, height, durationMs, frame } = await videoReader.read(blob, { maxWidth: 480, quality: 75 });
    return {
      width,
      height,
      seconds: durationMs > 0 ? wholeSeconds(durationMs) : 0,
      cover: frame && localFile(frame, 'cover.jpg'),
    };
  } catch (error) {
    debugLog('[outbox]', 'the video tells nothing of itself:', error);
    return { width: 0, height: 0, seconds: 0 };
  }
}

async function uploadDocument({ msgType, content, files }: Upload, tools: UploadTools): Promise<JsonMap> {
  const { api } = tools;
  const file = await sendable(
    files.main,
    '文件不存在，请重新选择',
    msgType === 'voice' ? voiceLimit : fileLimit,
  );
  const onProgress = part(tools, 0, 1);
  if (msgType === 'voice') {
    const reply = await api.uploadVoice(file, onProgress);
    return {
      url: addressIn(reply, '语音上传失败'),
      ...content,
      path: textOrNull(reply.path),
      name: textOrNull(reply.name),
      size: integerOr(reply.size, null),
    };
  }
  const reply = await api.uploadFile(file, file.name, onProgress);
  return {
    ...content,
    url: addressIn(reply, '文件上传失败'),
    name: file.name,
    path: textOrNull(reply.path),
    size: integerOr(reply.size, file.size),
    ext: textOrNull(reply.ext),
  };
}

/** The picture stays on the screen when its row turns from the device's copy to the service's. */
function keepShown(url: string, content: Blob): void {
  const source = MediaUrl.provider(url);
  if (source) imageStore.keep(source, content);
}

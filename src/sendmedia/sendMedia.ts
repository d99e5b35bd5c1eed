import { debugLog, errorText, type JsonMap, longToastMs } from '@/base';
import {
  type ChatPickedImage,
  chatMediaCache,
  materializeLocalFile,
  openAlbumPicker,
  openCamera,
  type PhotoLibrary,
  photoLibrary,
  type SmallPicture,
  smallVideoPicture,
} from '@/media';
import { imageCodec, type LocalFile, videoReader } from '@/platform';
import { type Outcome, type Posted, type PostFiles, type PostOptions, sessionEpoch } from '@/session';
import { VemoToast } from '@/ui';
import { pickDocument } from './pickDocument';

/** What sending asks of the composer of a chat. */
export interface MediaComposer {
  readonly host: { readonly isOpen: boolean };
  mayPost(): boolean;
  post(msgType: string, content: JsonMap, files?: PostFiles, options?: PostOptions): Posted | undefined;
}

const most = 99;
/** How many files are opened together. */
const atOnce = 9;
/** More new rows at a time would hold up a slow phone. */
const rowsPerFrame = 5;

export async function pickAndSendImages(composer: MediaComposer): Promise<void> {
  if (!composer.mayPost()) return;
  const picked = await openAlbumPicker(most);
  if (picked?.length && composer.host.isOpen) await sendPicked(composer, picked, photoLibrary);
}

export async function pickAndSendCamera(composer: MediaComposer): Promise<void> {
  if (!composer.mayPost()) return;
  const epoch = sessionEpoch();
  const capture = await openCamera();
  if (!capture || !composer.host.isOpen) return;
  const { blob } = capture.file;
  const picture = capture.isVideo
    ? await smallVideoPicture(videoReader, blob, 640).catch(() => undefined)
    : undefined;
  const item = await readyItem({ ...capture, original: false }, picture);
  if (epoch === sessionEpoch()) await follow(composer, [postItem(composer, item)]);
}

export async function pickAndSendFile(composer: MediaComposer): Promise<void> {
  if (!composer.mayPost()) return;
  const document = await pickDocument();
  if (!document || !composer.host.isOpen) return;
  await follow(composer, [composer.post('file', document.content, { main: document.main })]);
}

/** All rows stand in the chat at once. What can't be read counts as failed, and the others go all the same. */
export async function sendPicked(
  composer: MediaComposer,
  picked: readonly ChatPickedImage[],
  library: PhotoLibrary,
): Promise<void> {
  const isBatch = picked.length > 1;
  if (isBatch) chatMediaCache.beginBatchSend();
  const sent: string[] = [];
  const epoch = sessionEpoch();
  try {
    const posts: (Posted | Outcome | undefined)[] = [];
    for (let from = 0; from < picked.length; from += atOnce) {
      const items = picked.slice(from, from + atOnce).map((item) => readied(item, library));
      for (const [place, item] of (await Promise.all(items)).entries()) {
        // Another account must not send what was chosen for this one.
        if (epoch !== sessionEpoch()) return;
        posts.push('error' in item ? item : postItem(composer, item, { isBatch, index: from + place }));
        // The first frame has the tools to close as well, and gets a row less.
        if ((place + 2) % rowsPerFrame === 0) await new Promise((resolve) => setTimeout(resolve));
      }
    }
    sent.push(...(await follow(composer, posts)));
  } finally {
    if (isBatch) chatMediaCache.endBatchSend(sent);
  }
}

/** What a message is made of. */
interface ReadyItem {
  msgType: 'image' | 'video';
  content: JsonMap;
  files: PostFiles;
}

function postItem(
  composer: MediaComposer,
  { msgType, content, files }: ReadyItem,
  options?: PostOptions,
): Posted | undefined {
  return composer.post(msgType, content, files, options);
}

async function readied(item: ChatPickedImage, library: PhotoLibrary): Promise<ReadyItem | { error: string }> {
  try {
    const ready = await materializeLocalFile(item, library);
    return await readyItem(ready, library.peekThumbnail(item.assetId));
  } catch (error) {
    return { error: errorText(error) };
  }
}

async function readyItem(
  { file, editedFile, original, isVideo, seconds, size }: Omit<ChatPickedImage, 'assetId'>,
  thumbnail?: SmallPicture,
): Promise<ReadyItem> {
  const main = editedFile ?? file!;
  // The thumbnail shows the library's picture, not what has been made of it.
  const preview = editedFile ? undefined : thumbnail;
  // The row's box is fixed by it before there is anything to see. Uploading tells the exact size later.
  const shown = preview ?? size ?? (isVideo ? undefined : await sizeOf(main));
  const box: JsonMap = shown ? { width: shown.width, height: shown.height } : {};
  const files = { main, ...(preview && { preview }) };
  if (isVideo) return { msgType: 'video', content: { duration: seconds, ...box }, files };
  const hasOrigin = original && !editedFile;
  return { msgType: 'image', content: box, files: hasOrigin ? { ...files, origin: main } : files };
}

const sizeOf = ({ blob }: LocalFile) => imageCodec.probe(blob).catch(() => undefined);

/** Tells the user how the sending goes for as long as the chat is open. Gives the addresses of sent pictures. */
async function follow(
  composer: MediaComposer,
  posts: readonly (Posted | Outcome | undefined)[],
): Promise<string[]> {
  const total = posts.length;
  const sent: string[] = [];
  let sentCount = 0;
  let lastError = '';
  const tell = (text: string, durationMs = longToastMs) => {
    if (composer.host.isOpen) VemoToast.show(text, durationMs);
  };
  for (const post of posts) {
    const { message, error } = (post && 'outcome' in post ? await post.outcome : post) ?? {};
    if (error) lastError = error;
    if (!message) continue;
    sentCount++;
    if (message.isImage) sent.push(message.mediaUrl);
    if (total > 1) tell(`正在发送 ${sentCount}/${total}`, 2000);
  }
  if (lastError) debugLog('[media]', `${sentCount} of ${total} sent:`, lastError);
  if (lastError && sentCount === 0) tell(lastError);
  else if (lastError) tell(`已发送 ${sentCount}/${total} 个，部分失败`);
  else if (sentCount > 1) tell(`已发送 ${sentCount} 个`);
  return sent.slice(-8);
}

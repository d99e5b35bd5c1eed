/*
 * Lets the user pick or take media and posts it to a chat. Each way in asks mayPost before opening
 * a picker and checks that the chat is still open afterwards. Album pictures and captures run
 * through sendItem, which puts together content and files, while documents are posted directly.
 * The resulting posts end in follow, which waits for the outcomes and tells the user.
 */
import { debugLog, errorText, type JsonMap } from '@/base';
import {
  type ChatCameraCapture,
  type ChatPickedImage,
  chatMediaCache,
  materializeLocalFile,
  openAlbumPicker,
  openCamera,
  type PhotoLibrary,
  photoLibrary,
} from '@/media';
import { extensionOf, filePicker, imageCodec, type LocalFile } from '@/platform';
import type { Outcome, Posted, PostFiles, PostOptions } from '@/session';
import { VemoToast } from '@/ui';

/** What sending asks of the composer of a chat. */
export interface MediaComposer {
  readonly host: { readonly isOpen: boolean };
  mayPost(): boolean;
  post(msgType: string, content: JsonMap, files?: PostFiles, options?: PostOptions): Posted | undefined;
}

const most = 99;
/**
 * In lower case and without the dot, as the extension is compared after its dot is cut off.
 */
const documents = ['pdf', 'doc', 'docx', 'xls', 'xlsx', 'ppt', 'pptx', 'txt', 'zip', 'rar', '7z', 'apk'];

export async function pickAndSendImages(composer: MediaComposer): Promise<void> {
  if (!composer.mayPost()) return;
  const picked = await openAlbumPicker(most);
  if (picked?.length && composer.host.isOpen) await sendPicked(composer, picked, photoLibrary);
}

export async function pickAndSendCamera(composer: MediaComposer): Promise<void> {
  if (!composer.mayPost()) return;
  const capture = await openCamera();
  if (capture && composer.host.isOpen) await follow(composer, [await sendCapture(composer, capture)]);
}

export async function pickAndSendFile(composer: MediaComposer): Promise<void> {
  if (!composer.mayPost()) return;
  const accept = documents.map((extension) => `.${extension}`).join();
  const [main] = await filePicker.pickFiles({ accept });
  if (!main || !composer.host.isOpen) return;
  // Some browsers let the user choose anything.
  const ext = extensionOf(main.name).slice(1);
  if (!documents.includes(ext)) return VemoToast.show('不支持发送该类型的文件');
  await follow(composer, [composer.post('file', { name: main.name, size: main.size, ext }, { main })]);
}

/** All rows stand in the chat at once. What can't be read counts as failed, and the others go all the same. */
export async function sendPicked(
  composer: MediaComposer,
  picked: readonly ChatPickedImage[],
  library: PhotoLibrary,
): Promise<void> {
  // A batch that was begun has to be ended even after a failure, hence the finally below; a single
  // picture opens none.
  const isBatch = picked.length > 1;
  if (isBatch) chatMediaCache.beginBatchSend();
  const sent: string[] = [];
  try {
    const posts: (Posted | Outcome | undefined)[] = [];
    for (const [index, item] of picked.entries()) {
      try {
        const ready = await materializeLocalFile(item, library);
        // Waits for the row to be posted, not for its outcome, so rows keep the picked order
        // without waiting for uploads.
        posts.push(await sendItem(composer, ready, library.peekThumbnail(item.assetId), { isBatch, index }));
      } catch (error) {
        // Takes the failed item's place in the list, so that follow still counts it in the total.
        posts.push({ error: errorText(error) });
      }
    }
    sent.push(...(await follow(composer, posts)));
  } finally {
    if (isBatch) chatMediaCache.endBatchSend(sent);
  }
}

async function sendItem(
  composer: MediaComposer,
  { file, editedFile, original, isVideo, seconds }: ChatPickedImage,
  thumbnail: LocalFile | undefined,
  options: PostOptions,
): Promise<Posted | undefined> {
  // One of the two has to be there, which is why sendPicked runs each item through
  // materializeLocalFile first.
  const main = editedFile ?? file!;
  // The thumbnail shows the library's picture, not what has been made of it.
  const preview = editedFile ? undefined : thumbnail;
  // A video is measured by its thumbnail. Without one, as from the camera, it is posted without
  // width and height.
  const size = await sizeOf(isVideo ? preview : main);
  const files = {
    main,
    ...(original && !isVideo && !editedFile && { origin: main }),
    ...(preview && { preview }),
  };
  return isVideo
    ? composer.post('video', { duration: seconds, ...size }, files, options)
    : composer.post('image', { ...size }, files, options);
}

async function sendCapture(
  composer: MediaComposer,
  { file, isVideo, seconds }: ChatCameraCapture,
): Promise<Posted | undefined> {
  return sendItem(
    composer,
    { assetId: `camera:${file.id}`, file, original: false, isVideo, seconds },
    undefined,
    {},
  );
}

/** The row's box is fixed by it before there is anything to see. */
async function sizeOf(picture: LocalFile | undefined): Promise<JsonMap> {
  // A picture that can't be measured is sent all the same, just without a size.
  const size = picture && (await imageCodec.probe(picture.blob).catch(() => undefined));
  return size ? { width: size.width, height: size.height } : {};
}

/** Tells the user how the sending goes for as long as the chat is open. Gives the addresses of sent pictures. */
async function follow(
  composer: MediaComposer,
  posts: readonly (Posted | Outcome | undefined)[],
): Promise<string[]> {
  const total = posts.length;
  const sent: string[] = [];
  let sentCount = 0;
  let lastError = '';
  const tell = (text: string, durationMs = 4000) => {
    if (composer.host.isOpen) VemoToast.show(text, durationMs);
  };
  for (const post of posts) {
    // A post carries a promise of its outcome, a failed read is an outcome already, and undefined
    // counts as neither sent nor failed.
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
  // At most the last eight addresses: of ten pictures sent, the first two are left out.
  return sent.slice(-8);
}

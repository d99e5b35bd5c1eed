/*
 * Shares an exported record, either through the share sheet or as a message to chats in the app.
 * The sheet gets text, a picture and the document if its file is there, and its in-app choice
 * leads to shareToAppFriends. That function turns a chat into a chat-history message and a
 * document into an uploaded file, then sends the one payload to the chosen targets.
 */
import { errorText, intOf, type JsonMap, textOf } from '@/base';
import { ChatHistoryUtil, ForwardHelper, type ForwardTarget, sendAndTell, withPublicNames } from '@/forward';
import { nav } from '@/nav';
import { imApi, MediaUrl } from '@/service';
import { sessionEpoch } from '@/session';
import { VemoShareSheet, VemoToast } from '@/ui';
import { formats } from '../draft/ChatExportDraft';
import { fileExists, fileIsMissing, keptFile, openFile } from '../file/exportFiles';
import type { CourseRecord } from './CourseRecord';

export async function openShareSheet(record: CourseRecord): Promise<void> {
  // Taken before the first wait, so that the sheet doesn't open over another page if the user has
  // moved on while files were read.
  const isCallerShown = nav.watchTopPage();
  const isDocument = record.format !== 'history';
  const thumb = record.listThumbUrl;
  // A web thumbnail is passed on as an address and a local one as a file. An empty one gives
  // neither.
  const isWeb = /^https?:/.test(thumb);
  const imageUrl = isWeb ? MediaUrl.resolve(thumb) : undefined;
  // A document whose file is gone is shared without it; the text and picture still go out.
  const [imageFile, file] = await Promise.all([
    thumb && !isWeb ? keptFile(thumb) : undefined,
    isDocument && (await fileExists(record)) ? openFile(record) : undefined,
  ]);
  if (!isCallerShown()) return;
  await VemoShareSheet.show({
    text: buildShareText(record),
    imageUrl,
    imageFile,
    file,
    fileName: isDocument ? record.fileName : imageFile && 'export_thumb.jpg',
    onShareInApp: () => shareToAppFriends(record),
  });
}

/**
 * Builds the title line, the remarks and, for a chat, up to three of its first messages. Names
 * pass through withPublicNames before the text is put together.
 */
export function buildShareText(record: CourseRecord): string {
  const { format, displayTitle, remarks, historyContent } = record;
  const { title, items } = withPublicNames({ ...historyContent, title: displayTitle });
  const said = ChatHistoryUtil.parseItems(items).slice(0, 3).map(ChatHistoryUtil.publicLine);
  const lines = [
    `【导出${formats[format].shortLabel} · ${textOf(title)}】`,
    remarks.trim(),
    ...(format === 'history' ? said.map((line) => line.trim()) : []),
  ];
  // Empty lines are filtered out first and the blank line before the signature is added
  // afterwards, or it would be lost too.
  return [...lines.filter(Boolean), '', '来自 澜朵'].join('\n');
}

/** Lets the user choose chats and sends the record there: a document as a file, a chat as a chat-history record. */
export async function shareToAppFriends(record: CourseRecord): Promise<void> {
  if (record.forbidForward) return VemoToast.show('该记录已设置禁止转发');
  const targets = await ForwardHelper.pickTargets();
  if (targets.length === 0) return;
  // An upload can outlast the session. If the epoch has changed by then, nothing is sent and an
  // error isn't shown to the next user.
  const epoch = sessionEpoch();
  try {
    const payload = record.format === 'history' ? historyMessage(record) : await fileMessage(record);
    if (epoch === sessionEpoch()) await sendTo(targets, payload);
  } catch (error) {
    if (epoch === sessionEpoch()) VemoToast.show(errorText(error));
  }
}

/**
 * One target gets a plain message; with three, the text names 3 chats. If some fail, both counts
 * are told.
 */
function sendTo(targets: readonly ForwardTarget[], payload: { msgType: string; content: JsonMap }) {
  return sendAndTell(
    [payload],
    targets,
    targets.length === 1 ? '已分享给好友' : `已分享到 ${targets.length} 个聊天`,
    ({ sent, failed }) => `已分享 ${sent} 个，失败 ${failed} 个`,
    '分享失败',
  );
}

/**
 * The error thrown for an empty chat is caught in shareToAppFriends and shown as a toast.
 */
function historyMessage({ historyContent, displayTitle, historyItems }: CourseRecord) {
  if (historyItems.length === 0) throw new Error('没有可分享的聊天内容');
  const title = textOf(historyContent?.title).trim() || displayTitle;
  return { msgType: 'chat_history', content: withPublicNames({ ...historyContent, title }) };
}

/** Uploads the file, once for all chats. */
async function fileMessage(record: CourseRecord) {
  if (!(await fileExists(record))) throw new Error(fileIsMissing);
  const { fileName: name, fileSizeBytes, format } = record;
  const reply = await imApi.uploadFile(await openFile(record), name).catch((error) => {
    throw new Error(`上传失败：${errorText(error)}`);
  });
  // If the reply has a path but an empty url, the path serves as the url as well. With neither
  // there is nothing to send, so sharing stops here.
  const url = (textOf(reply.url) || textOf(reply.path)).trim();
  if (!url) throw new Error('上传失败：无文件地址');
  const size = intOf(reply.size, fileSizeBytes);
  const path = textOf(reply.path);
  // The path key is left out altogether when empty.
  const content: JsonMap = { url, name, ...(path && { path }), size, ext: formats[format].extension };
  return { msgType: 'file', content };
}

/*
 * Describes one finished export and turns it into JSON and back for storage. Stored fields are
 * plain data; titles, labels and picture addresses are worked out from them on each access and are
 * not saved. Reading is lenient: a missing or mistyped field mostly falls back to a default, so
 * one odd value doesn't lose the record.
 */
import { intOf, isMap, type JsonMap, textOf, twoDigits } from '@/base';
import { ChatHistoryUtil } from '@/forward';
import { MediaUrl } from '@/service';
import { dayText } from '@/ui';
import { type ChatExportFormat, formats } from '../draft/ChatExportDraft';

interface CourseRecordFields {
  readonly id: string;
  readonly title: string;
  readonly remarks: string;
  readonly filePath: string;
  readonly format: ChatExportFormat;
  readonly createdAtMs: number;
  readonly fileSizeBytes: number;
  /** The exported messages as a chat-history record. */
  readonly historyContent?: JsonMap;
  /** Of a kept file, or a web address; empty for none. */
  readonly thumbnailPath: string;
  readonly isPublic: boolean;
  /** The digest of the access password; empty for a public record. */
  readonly password: string;
  readonly forbidForward: boolean;
}

/** An export of a chat that is kept on the device. It never changes; an edited one is a new record. */
export class CourseRecord implements CourseRecordFields {
  readonly id: string = '';
  readonly title: string = '';
  readonly remarks: string = '';
  readonly filePath: string = '';
  readonly format: ChatExportFormat = 'pdf';
  readonly createdAtMs: number = 0;
  readonly fileSizeBytes: number = 0;
  readonly historyContent?: JsonMap;
  readonly thumbnailPath: string = '';
  readonly isPublic: boolean = true;
  readonly password: string = '';
  readonly forbidForward: boolean = false;

  constructor(...fields: Partial<CourseRecordFields>[]) {
    // The defaults above are set first, then the arguments from left to right, so later ones win.
    // An edit can thus be written as new CourseRecord(record, { password }), which leaves the old
    // record alone. A key given as undefined also overwrites its default.
    Object.assign(this, ...fields);
  }

  static fromJson(map: JsonMap): CourseRecord {
    // An unknown format becomes pdf. A record is public unless isPublic is exactly false, and can
    // be forwarded unless one of the two flags is exactly true.
    const { format } = map;
    return new CourseRecord({
      id: textOf(map.id),
      title: textOf(map.title),
      remarks: textOf(map.remarks),
      filePath: textOf(map.filePath),
      format: format === 'history' || format === 'word' ? format : 'pdf',
      createdAtMs: typeof map.createdAtMs === 'number' ? intOf(map.createdAtMs) : 0,
      fileSizeBytes: typeof map.fileSizeBytes === 'number' ? intOf(map.fileSizeBytes) : 0,
      historyContent: isMap(map.historyContent) ? map.historyContent : undefined,
      thumbnailPath: textOf(map.thumbnailPath ?? map.thumbnail),
      isPublic: map.isPublic !== false,
      password: textOf(map.password),
      forbidForward: map.forbidForward === true || map.forbidDissemination === true,
    });
  }

  /**
   * Blank optional fields are left out. The thumbnail and the forwarding flag are written under
   * one name each, though fromJson accepts two.
   */
  toJson(): JsonMap {
    return {
      id: this.id,
      title: this.title,
      remarks: this.remarks,
      filePath: this.filePath,
      format: this.format,
      createdAtMs: this.createdAtMs,
      fileSizeBytes: this.fileSizeBytes,
      ...(this.historyContent && { historyContent: this.historyContent }),
      ...(this.thumbnailPath.trim() && { thumbnailPath: this.thumbnailPath }),
      isPublic: this.isPublic,
      ...(this.password.trim() && { password: this.password }),
      forbidForward: this.forbidForward,
    };
  }

  get displayTitle(): string {
    // A blank title gives way to the one derived from the chat history.
    return this.title.trim() || ChatHistoryUtil.titleOf(this.historyContent ?? {});
  }

  get fileName(): string {
    return `${this.title}.${formats[this.format].extension}`;
  }

  get fileSizeLabel(): string {
    const megabytes = this.fileSizeBytes / 1024 ** 2;
    // The limit of 0.1 is about 104,858 bytes: 1,572,864 bytes give "1.50MB", while 51,200 give
    // "50.0KB" instead of "0.05MB".
    return megabytes >= 0.1 ? `${megabytes.toFixed(2)}MB` : `${(this.fileSizeBytes / 1024).toFixed(1)}KB`;
  }

  get createdAtLabel(): string {
    // The getters below use the device's time zone, so the label can differ between devices.
    const time = new Date(this.createdAtMs);
    const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':');
    return `${dayText(time)} ${clock}`;
  }

  get historyItems(): JsonMap[] {
    // Parsed anew on each access, and pictureUrls and sometimes listThumbUrl depend on it; keep
    // the result when it is needed repeatedly.
    return ChatHistoryUtil.parseItems(this.historyContent?.items);
  }

  /** The addresses of the pictures among the exported messages, each once. */
  get pictureUrls(): string[] {
    const messages = this.historyItems.map(ChatHistoryUtil.messageFromItem);
    const urls = messages.map((message) => (message.isImage ? MediaUrl.resolve(message.mediaUrl) : ''));
    return [...new Set(urls.filter(Boolean))];
  }

  /** What lists show of the record; empty for none. */
  get listThumbUrl(): string {
    const own = this.thumbnailPath.trim();
    if (own) return /^(http|file:)/.test(own) ? own : `file://${own}`;
    return this.pictureUrls[0] ?? '';
  }
}

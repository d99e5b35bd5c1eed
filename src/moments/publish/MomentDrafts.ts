import { debugLog, encodeJson, intOf, isMap, type JsonMap, textOf } from '@/base';
import { type FileStore, type LocalFile, localFile, type Preferences } from '@/platform';
import { decodeStored } from '@/session';
import { mapsIn } from '../model/readMoment';

/** What was sent to the service without an answer: it may have arrived. */
export interface PublishAttempt {
  readonly content: string;
  readonly images: readonly string[];
  /** Epoch milliseconds. */
  readonly startedAt: number;
  /** Nothing of it is on its way any more. */
  readonly isOver?: boolean;
}

/** A moment that isn't published yet. */
export interface MomentDraft {
  /** Later ones compare higher. */
  readonly id: string;
  readonly text: string;
  /** Those without a `url` are still to be uploaded. */
  readonly pictures: readonly { readonly id: string; readonly name: string; readonly url: string }[];
  readonly attempt?: PublishAttempt;
}

/** Moments being written by one user, on the device with their pictures until the service has them. */
export class MomentDrafts {
  constructor(
    private readonly preferences: Preferences,
    private readonly files: FileStore,
    private readonly uid: number,
  ) {}

  newest(): MomentDraft | undefined {
    const prefix = this.keyOf('');
    const keys = this.preferences.keys().filter((key) => key.startsWith(prefix));
    const key = keys.sort().at(-1);
    return key === undefined ? undefined : this.find(key.slice(prefix.length));
  }

  find(id: string): MomentDraft | undefined {
    const stored = decodeStored(this.preferences.getString(this.keyOf(id)) ?? '');
    return isMap(stored) ? decodeDraft(id, stored) : undefined;
  }

  keep({ id, text, pictures, attempt }: MomentDraft): void {
    const stored = { text, pictures, ...(attempt && { attempt }) };
    this.write(id, encodeJson(stored));
  }

  forget({ id, pictures }: MomentDraft): void {
    this.write(id, null);
    this.dropFiles(pictures.map((picture) => picture.id));
  }

  /** The draft names the picture already, so that no file is ever left behind without one. */
  keepFile({ id, blob }: LocalFile): void {
    this.files
      .put(this.fileKey(id), blob)
      .catch((error) => debugLog('[moments]', 'the picture ends with the page:', error));
  }

  async file(id: string, name: string): Promise<LocalFile | undefined> {
    const blob = await this.files.get(this.fileKey(id)).catch(() => undefined);
    return blob && { ...localFile(blob, name), id };
  }

  dropFiles(ids: readonly string[]): void {
    void this.files.remove(...ids.map((id) => this.fileKey(id))).catch(() => {});
  }

  private write(id: string, value: string | null): void {
    if (this.uid < 1) return;
    this.preferences
      .write({ [this.keyOf(id)]: value })
      .catch((error) => debugLog('[moments]', 'the draft ends with the page:', error));
  }

  private keyOf(id: string): string {
    return `moment_draft_${this.uid}_${id}`;
  }

  private fileKey(id: string): string {
    return `moment-draft/${this.uid}/${id}`;
  }
}

function decodeDraft(id: string, stored: JsonMap): MomentDraft {
  const { text, pictures, attempt } = stored;
  return {
    id,
    text: textOf(text),
    pictures: mapsIn(pictures).map((picture) => ({
      id: textOf(picture.id),
      name: textOf(picture.name),
      url: textOf(picture.url),
    })),
    attempt: isMap(attempt)
      ? {
          content: textOf(attempt.content),
          images: Array.isArray(attempt.images) ? attempt.images.map((image) => textOf(image)) : [],
          startedAt: intOf(attempt.startedAt),
          isOver: attempt.isOver === true,
        }
      : undefined,
  };
}

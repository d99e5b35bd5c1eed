/*
 * Tracks the shown item of an album and the choices made for it. `asset` finds the item by index
 * and `item` lays the selection over it; toggling the original, editing and sending first make
 * sure that the item is selected, which fails when the limit is reached. Changes go into a new
 * map, so the album's selection is not touched from here. Files that were read are kept by asset
 * id, and an entry must go when the item's original flag or edit changes, because `fileFor`
 * chooses by both.
 */
import { clamp, Store } from '@/base';
import type { LocalFile } from '@/platform';
import type { openImageEditor } from '../editor/openImageEditor';
import { type AlbumStore, toggled } from './AlbumStore';
import { type ChatPickedImage, pickedFrom, type Selection } from './ChatPickedImage';
import type { PhotoAsset } from './PhotoLibrary';

interface PreviewState {
  readonly index: number;
  readonly selection: Selection;
}

const loadAhead = 8;

/** Pages through an album with a selection of its own, which the album takes over when the preview closes. */
export class AlbumPreviewStore extends Store<PreviewState> {
  private readonly files = new Map<string, LocalFile | undefined>();
  private isEditing = false;

  constructor(
    readonly album: AlbumStore,
    index: number,
    private readonly openEditor: typeof openImageEditor,
    private readonly toast: (text: string) => void,
    /** Tells later whether the user still waits where they are now. */
    private readonly watchTop: () => () => boolean,
  ) {
    const last = album.state.assets.length - 1;
    super({ index: clamp(index, 0, last), selection: album.state.selection });
  }

  get asset(): PhotoAsset {
    // Needs an album with at least one asset. `show` turns down an index without one, which the
    // `!` relies on.
    return this.album.state.assets[this.state.index]!;
  }

  /** The shown item, whether it is selected or not. */
  get item(): ChatPickedImage {
    return this.state.selection.get(this.asset.id) ?? pickedFrom(this.asset);
  }

  show(index: number): void {
    if (index === this.state.index || !this.album.state.assets[index]) return;
    this.update({ index });
    // With 50 assets loaded, index 42 and beyond asks for more.
    if (index >= this.album.state.assets.length - loadAhead) void this.album.loadMore();
  }

  /** False when the selection is full. */
  toggleSelect(): boolean {
    const selection = toggled(this.state.selection, this.asset, this.album.limit, this.toast);
    if (selection) this.update({ selection });
    return selection !== undefined;
  }

  toggleOriginal(): void {
    if (this.asset.isVideo || !this.ensureSelected()) return;
    // The file was read under the old flag, so the next read has to choose again.
    this.files.delete(this.asset.id);
    this.put({ ...this.item, original: !this.item.original });
  }

  async edit(): Promise<void> {
    const { asset } = this;
    if (asset.isVideo) return this.toast('视频不支持编辑');
    if (this.isEditing) return;
    this.isEditing = true;
    // Taken before the first `await`, so it can tell afterwards whether the user left while the
    // file was being read.
    const isStillWanted = this.watchTop();
    try {
      const file = await this.fileFor(asset);
      if (!isStillWanted()) return;
      if (!file) return this.toast('无法读取图片');
      // The user may have paged on during the read. Selecting comes last, so an edit given up
      // before this point leaves the selection as it was.
      if (this.asset !== asset || !this.ensureSelected()) return;
      const { editedFile = file, editDocument } = this.item;
      // The earlier edit is resumed only if its document belongs to the very file being opened.
      // Otherwise the editor starts without one.
      const isOfFile = editDocument?.sourceFile.id === editedFile.id;
      const result = await this.openEditor(editedFile, isOfFile ? editDocument : undefined);
      if (!result) return;
      this.files.delete(asset.id);
      // Starts from a fresh item instead of `item`, so choices made before the edit are not
      // carried over.
      this.put({
        ...pickedFrom(asset),
        file,
        editedFile: result.file,
        editDocument: result.document,
      });
    } finally {
      this.isEditing = false;
    }
  }

  /** What goes when the user sends from here: the shown item when nothing is selected. */
  forSending(): Selection {
    // `toggleSelect` runs only for an empty selection. Called in other cases, it could take the
    // shown item out.
    this.state.selection.size > 0 || this.toggleSelect();
    return this.state.selection;
  }

  private ensureSelected(): boolean {
    return this.state.selection.has(this.asset.id) || this.toggleSelect();
  }

  private put(item: ChatPickedImage): void {
    this.update({ selection: new Map(this.state.selection).set(item.assetId, item) });
  }

  private async fileFor({ id }: PhotoAsset): Promise<LocalFile | undefined> {
    // `has` instead of a test of the value: a read that failed is stored as undefined and not
    // repeated while the entry stays.
    if (this.files.has(id)) return this.files.get(id);
    const { library } = this.album;
    const { original, editedFile } = this.item;
    // The original is asked for only when it is wanted and there is no edit. If that read fails,
    // the ordinary file takes its place.
    const file =
      (original && !editedFile && (await library.file(id, true).catch(() => undefined))) ||
      (await library.file(id, false).catch(() => undefined));
    this.files.set(id, file);
    return file;
  }
}

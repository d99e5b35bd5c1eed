/*
 * Keeps the state of one picture being edited and turns each action of the user into an update of
 * it. Documents are replaced and not changed in place, so the undo and redo stacks can simply hold
 * earlier ones. An edit first puts the current document on the undo stack, then either swaps some
 * layers or puts in a whole new document, which also settles zoom and crop selection. The renderer
 * is asked for a new picture when mosaics, turn or crop may differ. Work that waits for the page
 * checks afterwards whether the editor was closed.
 */
import { clamp, errorText, Store } from '@/base';
import type { LocalFile } from '@/platform';
import {
  type Argb,
  type ChatImageEditDocument,
  type ChatTextOverlay,
  editDocument,
} from './ChatImageEditDocument';
import { ChatImageLayout, noZoom, workingSize, type Zoom } from './ChatImageLayout';
import { cropDocument } from './cropDocument';
import { isWorthCropping, selectedPart, wholeSelection } from './cropSelection';
import type { EditRenderer } from './EditRenderer';
import { type Edges, heightOf, type Size, widthOf } from './geometry';
import { labelUnit } from './labels';
import { turnDocument } from './turnDocument';

export type ChatEditorTool = 'doodle' | 'sticker' | 'text' | 'crop' | 'mosaic';

export interface ChatImageEditResult {
  /** The written picture. */
  readonly file: LocalFile;
  /** A new document on that file, without edits: they are part of the picture now. */
  readonly document: ChatImageEditDocument;
}

export interface ImageEditorState {
  readonly document: ChatImageEditDocument;
  /**
   * Oldest first: the last one is what the next undo brings back.
   */
  readonly undoStack: readonly ChatImageEditDocument[];
  readonly redoStack: readonly ChatImageEditDocument[];
  readonly tool: ChatEditorTool;
  /** Of the file; unknown at first. */
  readonly sourceSize?: Size;
  /**
   * Zero on both sides until the first resize, and until then there is no layout.
   */
  readonly viewSize: Size;
  readonly zoom: Zoom;
  readonly loadFailed: boolean;
  readonly exporting: boolean;
  /** What the next tap on the picture places. */
  readonly pendingEmoji?: string;
  /** Of new strokes and texts. */
  readonly color: Argb;
  readonly eraser: boolean;
  /** These may name overlays that are gone, which counts as none. */
  readonly selectedSticker?: number;
  /**
   * An index into the document's text overlays, which counts only while the text tool is on.
   */
  readonly selectedText?: number;
  readonly textFontSize: number;
  /** In canvas pixels. */
  readonly cropRect?: Edges;
}

/** What the editor asks of the page around it. */
export interface EditorPrompts {
  /**
   * A rejection and an undefined size mean the same to load: the picture could not be read.
   */
  readSize(file: LocalFile): Promise<Size | undefined>;
  pickEmoji(): Promise<string | undefined>;
  writeText(): Promise<string | undefined>;
  tell(message: string): void;
}

export const fontSizes = { min: 24, max: 120 };

/**
 * With 40 documents on the stack, the next step drops the oldest.
 */
const maxUndo = 40;

/** One picture being edited: its document with the way back, the tools and the result. */
export class ImageEditorStore extends Store<ImageEditorState> {
  /**
   * Set once and not taken back; answers that arrive after it are dropped.
   */
  private isClosed = false;

  constructor(
    file: LocalFile,
    initialDocument: ChatImageEditDocument | undefined,
    readonly renderer: Pick<EditRenderer, 'show' | 'prepareMosaic' | 'render' | 'close'>,
    readonly prompts: EditorPrompts,
  ) {
    // A document is taken up only if it belongs to this very file, since its points and crop make
    // sense on no other picture.
    super({
      document: initialDocument?.sourceFile.id === file.id ? initialDocument : editDocument(file),
      undoStack: [],
      redoStack: [],
      tool: 'doodle',
      viewSize: { width: 0, height: 0 },
      zoom: noZoom,
      loadFailed: false,
      exporting: false,
      color: 0xfffa5151,
      eraser: false,
      textFontSize: 48,
    });
  }

  /** None until the picture's size and the canvas are known. */
  get layout(): ChatImageLayout | undefined {
    return layoutOf(this.state);
  }

  get canFinish(): boolean {
    const { exporting, loadFailed, sourceSize } = this.state;
    return !exporting && !loadFailed && !!sourceSize;
  }

  async load(): Promise<void> {
    const { document } = this.state;
    // A failed read becomes undefined here, so load itself does not reject and the failure shows
    // in the state.
    const sourceSize = await this.prompts.readSize(document.sourceFile).catch(() => undefined);
    if (this.isClosed) return;
    this.update({ sourceSize, loadFailed: !sourceSize });
    // The document is read from the state again, as it may have been edited during the wait.
    if (sourceSize) void this.renderer.show(this.state.document);
  }

  close(): void {
    this.isClosed = true;
    this.renderer.close();
  }

  /** The canvas has another size; a crop selection keeps its part of the picture. */
  resize(viewSize: Size): void {
    // Has to be read before the update, because the layout is computed from the current state each
    // time.
    const before = this.layout?.displayRect;
    this.update({ viewSize });
    const after = this.layout?.displayRect;
    const { cropRect } = this.state;
    // With no selection yet, this may be the moment when the layout first exists, so crop mode can
    // get its selection now.
    if (!cropRect) this.selectWhole();
    else if (before && after) this.update({ cropRect: moveInto(cropRect, before, after) });
  }

  setTool(pressed: ChatEditorTool): void {
    const before = this.state.tool;
    // Leaving the crop tool is what applies the selection, also when crop itself is pressed again.
    if (before === 'crop') this.commitCrop();
    this.update({ pendingEmoji: undefined, eraser: false });
    // Pressing the active tool switches it off. Doodle is what remains then, so it cannot be
    // switched off itself.
    if (pressed === before && pressed !== 'doodle') {
      this.update({ tool: 'doodle' });
      return;
    }
    const { selectedSticker, selectedText } = this.state;
    // A selection survives only in its own tool, so a sticker does not stay selected while texts
    // are edited.
    this.update({
      tool: pressed,
      selectedSticker: pressed === 'sticker' ? selectedSticker : undefined,
      selectedText: pressed === 'text' ? selectedText : undefined,
    });
    if (pressed === 'crop') {
      // The old selection must be cleared first, as selectWhole leaves an existing one alone. The
      // zoom is reset in the same update so that the new selection is measured on the unzoomed
      // picture.
      this.update({ cropRect: undefined, zoom: noZoom });
      this.selectWhole();
    }
    if (pressed === 'mosaic') this.renderer.prepareMosaic(this.state.document);
    if (pressed === 'text') this.prompts.tell('点击图片输入文字');
  }

  async prepareSticker(): Promise<void> {
    if (this.state.tool === 'crop') this.commitCrop();
    this.update({ tool: 'sticker', eraser: false, selectedSticker: undefined });
    const pendingEmoji = await this.prompts.pickEmoji();
    // When nothing was picked, the sticker tool stays on all the same.
    if (!pendingEmoji || this.isClosed) return;
    this.update({ pendingEmoji });
    this.prompts.tell('点击图片添加表情');
  }

  toggleEraser(): void {
    this.update({ eraser: !this.state.eraser });
  }

  pickColor(color: Argb): void {
    this.update({ color });
    if (this.state.tool === 'doodle') this.update({ eraser: false });
    // Picking the colour the text already has must not count as a step: pushUndo would add a
    // useless one and empty the redo stack.
    if (this.selectedText && this.selectedText.color !== color) {
      this.pushUndo();
      this.changeText({ color });
    }
  }

  setTextFontSize(size: number): void {
    const fontSize = clamp(size, fontSizes.min, fontSizes.max);
    this.update({ textFontSize: fontSize });
    // The comparison is with the text's own size, so small moves add up: from 48, a size of 48.3
    // changes only the size for new texts, and 48.6 changes the selected text too.
    if (this.selectedText && Math.abs(this.selectedText.fontSize - fontSize) >= 0.5) {
      this.pushUndo();
      this.changeText({ fontSize });
    }
  }

  /** Writes a text with its middle at a point of the picture. */
  async addText(position: ChatTextOverlay['position']): Promise<void> {
    // Text of nothing but spaces counts as cancelled.
    const text = (await this.prompts.writeText())?.trim();
    if (!text || this.isClosed) return;
    // Read after the wait, so that the new text joins the overlays as they are now.
    const { color, textFontSize: fontSize, document } = this.state;
    this.pushUndo();
    this.change({ textOverlays: [...document.textOverlays, { text, position, color, fontSize }] });
    // The length before the addition is the index of the new text: with two texts there, the third
    // has index 2.
    this.select({ selectedText: document.textOverlays.length });
  }

  /** To be called before each step that the user can take back. */
  pushUndo(): void {
    const { undoStack, document } = this.state;
    // A new step makes the undone ones unreachable, so the redo stack is emptied.
    this.update({ undoStack: [...undoStack, document].slice(-maxUndo), redoStack: [] });
  }

  undo(): void {
    const { undoStack, redoStack, document } = this.state;
    const earlier = undoStack.at(-1);
    if (!earlier || this.state.exporting) return;
    // The stacks are set by hand because pushUndo would empty the redo stack. The document is left
    // out on purpose: replace compares the new one with the one still in the state. The sticker's
    // index may mean another sticker in the earlier document, so it is dropped.
    this.update({
      undoStack: undoStack.slice(0, -1),
      redoStack: [...redoStack, document],
      pendingEmoji: undefined,
      selectedSticker: undefined,
    });
    this.replace(earlier);
  }

  redo(): void {
    const { undoStack, redoStack, document } = this.state;
    const later = redoStack.at(-1);
    if (!later || this.state.exporting) return;
    this.update({ undoStack: [...undoStack, document], redoStack: redoStack.slice(0, -1) });
    this.replace(later);
  }

  /** Changes the picture's layers. */
  change(layers: Partial<ChatImageEditDocument>): void {
    // No undo step is made here; callers push one first where they want it.
    const document = { ...this.state.document, ...layers };
    this.update({ document });
    // Of the layers, the mosaics are part of the renderer's picture. An empty list is truthy too,
    // so removing the last mosaic also shows.
    if (layers.mosaicStrokes) void this.renderer.show(document);
  }

  select(
    selection: Partial<Pick<ImageEditorState, 'selectedSticker' | 'selectedText' | 'textFontSize'>>,
  ): void {
    this.update(selection);
  }

  setZoom(zoom: Zoom): void {
    const { sourceSize, document, viewSize } = this.state;
    if (!sourceSize) return;
    // A layout is built just to ask what it makes of the wanted zoom, and its answer is stored
    // instead of the request.
    this.update({ zoom: new ChatImageLayout(workingSize(sourceSize, document), viewSize, zoom).zoom });
  }

  setCropRect(cropRect: Edges): void {
    this.update({ cropRect });
  }

  /** Takes back all that a touch did since `before`, as when it turns out to be the first finger of a pinch. */
  restore(before: ImageEditorState): void {
    // The stacks come back as well: a step pushed by the touch vanishes, and a redo stack it
    // emptied is there again. Tool, colour and zoom stay as they are now.
    const { document, undoStack, redoStack, selectedSticker, selectedText } = before;
    this.update({ document, undoStack, redoStack, selectedSticker, selectedText });
    void this.renderer.show(document);
  }

  rotate(): void {
    const { sourceSize, document, exporting } = this.state;
    if (!sourceSize || exporting) return;
    this.pushUndo();
    // The size is that of the document before the turn, in whose pixels its points are given.
    this.replace(turnDocument(document, workingSize(sourceSize, document)));
  }

  /** Selects the whole picture in crop mode while nothing is selected. */
  selectWhole(): void {
    const { tool, cropRect } = this.state;
    const { layout } = this;
    if (tool === 'crop' && !cropRect && layout) {
      this.update({ cropRect: wholeSelection(layout.displayRect) });
    }
  }

  /** Gives the written picture, or nothing: then the user has been told why, and may try again. */
  async finish(): Promise<ChatImageEditResult | undefined> {
    if (!this.canFinish) return undefined;
    // Makes canFinish false, so a second call during the export gives nothing. Only a failure sets
    // it back; after a success it stays.
    this.update({ exporting: true });
    try {
      this.commitCrop();
      const file = await this.renderer.render(this.state.document);
      return { file, document: editDocument(file) };
    } catch (error) {
      if (!this.isClosed) this.prompts.tell(`导出失败：${errorText(error)}`);
      this.update({ exporting: false });
      // The export used up what the preview had.
      void this.renderer.show(this.state.document);
      return undefined;
    }
  }

  /**
   * Turns the selection from canvas pixels into fractions of the shown picture and cuts the
   * document to them. On a display from 0 to 400, a selection from 100 to 300 becomes 0.25 to
   * 0.75.
   */
  private commitCrop(): void {
    const { cropRect, sourceSize, document } = this.state;
    const display = this.layout?.displayRect;
    if (!cropRect || !sourceSize || !display) return;
    this.update({ cropRect: undefined });
    const part = selectedPart(cropRect, display);
    // A selection that is tiny or nearly the whole picture is dropped without an undo step.
    if (!isWorthCropping(part)) return;
    this.pushUndo();
    this.replace(cropDocument(document, part, workingSize(sourceSize, document)));
  }

  private replace(document: ChatImageEditDocument): void {
    // The crop is compared by identity. That works because change copies the reference along,
    // while a crop makes a new object.
    const { rotationQuarter, cropRectNormalized } = this.state.document;
    const isSameShape =
      rotationQuarter === document.rotationQuarter && cropRectNormalized === document.cropRectNormalized;
    // A zoom belongs to the shape it was made for, so it is kept only when turn and crop are the
    // same, as when a stroke is undone.
    this.update({ document, cropRect: undefined, zoom: isSameShape ? this.state.zoom : noZoom });
    // Comes after the update, since the selection needs the layout of the new document.
    this.selectWhole();
    void this.renderer.show(document);
  }

  /** The text that the text tool works on. */
  private get selectedText(): ChatTextOverlay | undefined {
    return selectedTextOf(this.state);
  }

  private changeText(change: Partial<ChatTextOverlay>): void {
    const { document, selectedText } = this.state;
    this.change({
      textOverlays: document.textOverlays.map((text, index) =>
        index === selectedText ? { ...text, ...change } : text,
      ),
    });
  }
}

export function selectedTextOf({
  tool,
  document,
  selectedText,
}: ImageEditorState): ChatTextOverlay | undefined {
  // An index past the end, as after undoing the addition of a text, gives undefined.
  return tool === 'text' && selectedText !== undefined ? document.textOverlays[selectedText] : undefined;
}

export function layoutOf({
  sourceSize,
  document,
  viewSize,
  zoom,
}: ImageEditorState): ChatImageLayout | undefined {
  // A display without width or height would make the fractions in moveInto divide by zero.
  if (!sourceSize || viewSize.width <= 0 || viewSize.height <= 0) return undefined;
  // The label unit comes from the file's size and not the working size, so a crop does not alter
  // it.
  return new ChatImageLayout(workingSize(sourceSize, document), viewSize, zoom, labelUnit(sourceSize));
}

/** The same part of `after` as `edges` was of `before`. */
function moveInto(edges: Edges, before: Edges, after: Edges): Edges {
  // With before from 0 to 400 and after from 100 to 300, the value 100 lies a quarter across and
  // becomes 150.
  const x = (value: number) => after.left + ((value - before.left) / widthOf(before)) * widthOf(after);
  const y = (value: number) => after.top + ((value - before.top) / heightOf(before)) * heightOf(after);
  return { left: x(edges.left), top: y(edges.top), right: x(edges.right), bottom: y(edges.bottom) };
}

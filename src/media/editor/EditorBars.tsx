/*
 * Draws the bottom bars of the image editor: a row of tools with the finish button, and above it
 * the settings of the pen or the text tool. No state is kept here. The components read what they
 * need from the store through useStore and answer clicks by calling the store, whose new state
 * then draws them again. While exporting is set, the tools and settings are disabled, so the
 * document can't be changed from here during an export. What finishing means is left to the caller
 * through onFinish.
 */
import { useStore } from '@/base';
import { EmojiIcon, type IconView, Spinner } from '@/ui';
import { type Argb, cssColor } from './ChatImageEditDocument';
import css from './EditorBars.module.css';
import { BrushIcon, CropIcon, EraserIcon, LetterIcon, MosaicIcon, RotateIcon } from './editorIcons';
import { type ChatEditorTool, fontSizes, type ImageEditorStore, selectedTextOf } from './ImageEditorStore';

interface BarProps {
  editor: ImageEditorStore;
}

/**
 * Sets the order of the swatches. The names are the spoken labels and also the React keys, so they
 * have to differ from each other.
 */
const palette: readonly [name: string, color: Argb][] = [
  ['白色', 0xffffffff],
  ['黑色', 0xff000000],
  ['红色', 0xfffa5151],
  ['橙色', 0xffff8f1f],
  ['黄色', 0xffffc300],
  ['浅绿', 0xff91d300],
  ['绿色', 0xff07c160],
  ['蓝色', 0xff10aeff],
];

/**
 * Sets the order of the buttons. Crop gets a further button for turning the picture while it is in
 * hand.
 */
const tools: readonly [tool: ChatEditorTool, label: string, icon: IconView][] = [
  ['doodle', '涂鸦', BrushIcon],
  ['sticker', '表情', EmojiIcon],
  ['text', '文字', LetterIcon],
  ['crop', '裁剪', CropIcon],
  ['mosaic', '马赛克', MosaicIcon],
];

/** The tools, with the settings of the one in hand above them. */
export function EditorBars({ editor, onFinish }: BarProps & { onFinish: () => void }) {
  const tool = useStore(editor, (state) => state.tool);
  const exporting = useStore(editor, (state) => state.exporting);
  // Asked of the store itself, not of the state passed in. The finish button depends on this alone
  // and has no check of its own for exporting.
  const canFinish = useStore(editor, () => editor.canFinish);
  // Keeps the sticker button highlighted while an emoji waits to be placed, even with another tool
  // in hand. As a boolean it stays the same when one emoji replaces another.
  const hasEmoji = useStore(editor, (state) => !!state.pendingEmoji);
  return (
    <footer className={css.bottom}>
      {tool === 'doodle' && <PenBar editor={editor} />}
      {tool === 'text' && <TextBar editor={editor} />}
      <div className={css.row}>
        <div className={css.tools}>
          {tools.map(([name, label, Icon]) => (
            <button
              key={name}
              type="button"
              aria-label={label}
              aria-pressed={tool === name}
              className={tool === name || (name === 'sticker' && hasEmoji) ? css.current : css.tool}
              disabled={exporting}
              onClick={() => (name === 'sticker' ? void editor.prepareSticker() : editor.setTool(name))}
            >
              <Icon size={26} />
            </button>
          ))}
          {tool === 'crop' && (
            <button
              type="button"
              aria-label="旋转"
              title="旋转"
              className={css.tool}
              disabled={exporting}
              onClick={() => editor.rotate()}
            >
              <RotateIcon size={26} />
            </button>
          )}
        </div>
        <button
          type="button"
          aria-label="完成"
          aria-busy={exporting}
          className={css.finish}
          disabled={!canFinish}
          onClick={onFinish}
        >
          {exporting ? <Spinner size={18} color="#fff" label="正在导出" /> : '完成'}
        </button>
      </div>
    </footer>
  );
}

/**
 * The eraser is a mode of the doodle tool and not a tool of its own, so its switch sits beside the
 * pen's colours.
 */
function PenBar({ editor }: BarProps) {
  const eraser = useStore(editor, (state) => state.eraser);
  const exporting = useStore(editor, (state) => state.exporting);
  return (
    <div className={css.settings}>
      <button
        type="button"
        aria-label="橡皮"
        title="橡皮"
        aria-pressed={eraser}
        className={eraser ? css.current : css.tool}
        disabled={exporting}
        onClick={() => editor.toggleEraser()}
      >
        <EraserIcon size={24} />
      </button>
      <span className={css.divider} />
      <Palette editor={editor} />
    </div>
  );
}

function TextBar({ editor }: BarProps) {
  // A selected text shows its own size; without one the slider shows the size kept in the state.
  // With 48 kept and a text of 120 selected, it stands at 120.
  const fontSize = useStore(editor, (state) => selectedTextOf(state)?.fontSize ?? state.textFontSize);
  const exporting = useStore(editor, (state) => state.exporting);
  return (
    <div className={css.settings}>
      <span className={css.smallLetter}>A</span>
      <input
        type="range"
        aria-label="文字大小"
        className={css.slider}
        min={fontSizes.min}
        max={fontSizes.max}
        step="any"
        value={fontSize}
        disabled={exporting}
        onChange={(event) => editor.setTextFontSize(event.target.valueAsNumber)}
      />
      <span className={css.largeLetter}>A</span>
      <span className={css.divider} />
      <span className={css.label}>颜色</span>
      <Palette editor={editor} />
    </div>
  );
}

function Palette({ editor }: BarProps) {
  // With the eraser on, this matches no swatch, so none is shown as pressed although the state
  // still holds a colour.
  const chosen = useStore(editor, ({ color, eraser }) => (eraser ? undefined : color));
  const exporting = useStore(editor, (state) => state.exporting);
  return (
    <div className={css.palette}>
      {palette.map(([name, color]) => (
        <button
          key={name}
          type="button"
          aria-label={name}
          aria-pressed={color === chosen}
          className={css.color}
          disabled={exporting}
          onClick={() => editor.pickColor(color)}
        >
          <span style={{ backgroundColor: cssColor(color) }} />
        </button>
      ))}
    </div>
  );
}

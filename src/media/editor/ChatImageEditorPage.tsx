/*
 * Joins the parts of the picture editor: one ImageEditorStore holds the edits, one EditRenderer is
 * shared by the store and the canvas, and prompts gives the store its dialogs and messages. Store
 * and renderer are made once, at the first render, so later changes of the props don't reach them.
 * The store loads after mounting and is closed on leaving. Finishing asks it for a result and
 * closes the page with that.
 */
import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { imageCodec, type LocalFile } from '@/platform';
import { blackenSystemBars, UndoIcon, VemoToast } from '@/ui';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import css from './ChatImageEditorPage.module.css';
import { EditorBars } from './EditorBars';
import { EditorCanvas } from './EditorCanvas';
import { EditRenderer } from './EditRenderer';
import { EmojiPickerSheet } from './EmojiPickerSheet';
import { RedoIcon } from './editorIcons';
import { type ChatImageEditResult, type EditorPrompts, ImageEditorStore } from './ImageEditorStore';
import { TextInputDialog } from './TextInputDialog';

interface ChatImageEditorPageProps {
  file: LocalFile;
  /** Ignored when it belongs to another file. */
  initialDocument?: object;
}

/**
 * Kept outside the component because none of it depends on props or state.
 */
const prompts: EditorPrompts = {
  readSize: (file) => imageCodec.probe(file.blob),
  pickEmoji: () =>
    nav.show<string>('sheet', (close) => <EmojiPickerSheet onPick={close} />, { label: '选择表情' }),
  async writeText() {
    // The tap that asks for it has to end first.
    await new Promise((resolve) => setTimeout(resolve));
    return nav.show<string>('dialog', (close) => <TextInputDialog onClose={close} />, {
      barrier: '#000000de',
      label: '添加文字',
    });
  },
  tell: (message) => VemoToast.show(message),
};

/** The picture editor, on black in both themes. */
export default function ChatImageEditorPage({ file, initialDocument }: ChatImageEditorPageProps) {
  const page = usePage<ChatImageEditResult>();
  const [renderer] = useState(() => new EditRenderer());
  const [editor] = useState(
    () => new ImageEditorStore(file, initialDocument as ChatImageEditDocument | undefined, renderer, prompts),
  );
  const exporting = useStore(editor, (state) => state.exporting);
  // Picks a boolean and not the stack, so that the value stays the same while the stack grows from
  // 1 to 2 entries.
  const canUndo = useStore(editor, (state) => state.undoStack.length > 0);
  const canRedo = useStore(editor, (state) => state.redoStack.length > 0);

  useEffect(blackenSystemBars, []);

  useEffect(() => {
    void editor.load();
    // Asks the store at the time of the call and not the exporting of this render, so that the
    // answer is false as soon as an export runs.
    page.setCloseGuard(() => !editor.state.exporting);
    return () => editor.close();
  }, [editor, page]);

  const finish = async () => {
    const result = await editor.finish();
    // Without a result the page stays open.
    if (result) page.close(result);
  };

  return (
    <div className={css.page} data-testid="image-editor">
      <header className={css.top}>
        <button type="button" className={css.cancel} disabled={exporting} onClick={page.back}>
          取消
        </button>
        <button
          type="button"
          aria-label="撤销"
          className={canUndo ? css.step : css.noStep}
          disabled={!canUndo || exporting}
          onClick={() => editor.undo()}
        >
          <UndoIcon />
        </button>
        <button
          type="button"
          aria-label="重做"
          className={canRedo ? css.step : css.noStep}
          disabled={!canRedo || exporting}
          onClick={() => editor.redo()}
        >
          <RedoIcon />
        </button>
      </header>
      <EditorCanvas editor={editor} renderer={renderer} />
      <EditorBars editor={editor} onFinish={finish} />
    </div>
  );
}

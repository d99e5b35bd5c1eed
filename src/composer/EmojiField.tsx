import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import type { TextSelection } from './ComposerStore';
import { EditHistory } from './EditHistory';
import css from './EmojiField.module.css';
import {
  hasPlainTokens,
  keepSelectionInside,
  readSelection,
  readText,
  writeSelection,
  writeText,
} from './fieldText';

interface EmojiFieldHandle {
  focus(): void;
  blur(): void;
}

interface EmojiFieldProps {
  text: string;
  selection: TextSelection;
  /** `isComposing` while an input method still works on a word of the text. */
  onEdit(text: string, selection: TextSelection, isComposing: boolean): void;
  /** The keyboard's action key sends; without it, the key breaks the line. */
  onSubmit?: () => void;
  onFocus?: () => void;
  onBlur?: () => void;
  placeholder: string;
  ref?: Ref<EmojiFieldHandle>;
}

/** The browser keeps the emoji out of what it inserts by itself. */
const copies = ['insertFromPaste', 'insertFromDrop'];
const historyKeys: Record<string, 1 | -1> = { z: -1, y: 1 };

/** A text field of up to four lines that shows the classic emoji as pictures while its text keeps their tokens. */
export function EmojiField({
  text,
  selection,
  onEdit,
  onSubmit,
  onFocus,
  onBlur,
  placeholder,
  ref,
}: EmojiFieldProps) {
  const root = useRef<HTMLDivElement>(null);
  const isComposing = useRef(false);
  /** The text as the user left it. Any other comes from outside. */
  const edited = useRef('');
  const history = useRef(new EditHistory()).current;
  const latest = useRef({ text, selection, onEdit, onSubmit });
  latest.current = { text, selection, onEdit, onSubmit };

  useImperativeHandle(
    ref,
    () => ({
      focus: () => root.current!.focus({ preventScroll: true }),
      blur: () => root.current!.blur(),
    }),
    [],
  );

  useLayoutEffect(() => {
    const element = root.current!;
    const isForeign = text !== edited.current;
    if (!isForeign && (isComposing.current || !hasPlainTokens(element))) return;
    edited.current = text;
    // The browser gives up the word without a word about it.
    isComposing.current = false;
    history.keep({ text, selection });
    writeText(element, text);
    if (document.activeElement === element) writeSelection(element, selection);
    if (selection.end === text.length) element.scrollTop = element.scrollHeight;
  }, [text, selection, history]);

  useEffect(() => {
    const element = root.current!;
    const report = () => {
      edited.current = readText(element);
      const selection = readSelection(element) ?? latest.current.selection;
      if (!isComposing.current) history.keep({ text: edited.current, selection });
      latest.current.onEdit(edited.current, selection, isComposing.current);
    };
    const insert = (addition: string) => {
      const { start, end } = readSelection(element) ?? latest.current.selection;
      const before = readText(element);
      const cursor = start + addition.length;
      const after = before.slice(0, start) + addition + before.slice(end);
      latest.current.onEdit(after, { start: cursor, end: cursor }, false);
    };
    let hasShift = false;
    let isHeld = false;
    const listeners = {
      keydown: (event: KeyboardEvent) => {
        hasShift = event.shiftKey;
        isHeld = event.repeat;
        // The browser's own history knows nothing of pictures and of texts that came from outside.
        const step = (event.ctrlKey || event.metaKey) && historyKeys[event.key.toLowerCase()];
        if (!step || isComposing.current) return;
        event.preventDefault();
        const version = history.go(step === 1 || hasShift ? 1 : -1);
        if (version) latest.current.onEdit(version.text, version.selection, false);
      },
      // Comes from hardware and soft keyboards alike, and never for the Enter that confirms a composed word.
      beforeinput: (event: InputEvent) => {
        const { inputType, data } = event;
        if (inputType.startsWith('history')) event.preventDefault();
        if (inputType === 'insertLineBreak' || inputType === 'insertParagraph') {
          event.preventDefault();
          const { onSubmit } = latest.current;
          if (!onSubmit || hasShift) insert('\n');
          // The key that opened the chat may still be down.
          else if (!isHeld) onSubmit();
        } else if (data !== null && (copies.includes(inputType) || data.includes('\n'))) {
          // Soft keyboards insert what was copied as if it was typed; the browser would build lines out of blocks.
          event.preventDefault();
          insert(data.replaceAll('\r\n', '\n'));
        }
      },
      input: report,
      compositionstart: () => {
        isComposing.current = true;
      },
      compositionend: () => {
        isComposing.current = false;
        report();
      },
    };
    const onSelection = () => {
      if (document.activeElement !== element || isComposing.current) return;
      keepSelectionInside(element);
      report();
    };
    for (const [type, listener] of Object.entries(listeners))
      element.addEventListener(type, listener as EventListener);
    document.addEventListener('selectionchange', onSelection);
    return () => {
      for (const [type, listener] of Object.entries(listeners))
        element.removeEventListener(type, listener as EventListener);
      document.removeEventListener('selectionchange', onSelection);
    };
  }, [history]);

  return (
    // biome-ignore lint/a11y/useSemanticElements: a plain text field can't hold pictures.
    <div
      ref={root}
      role="textbox"
      tabIndex={0}
      aria-multiline="true"
      aria-label={placeholder}
      contentEditable="plaintext-only"
      suppressContentEditableWarning
      enterKeyHint={onSubmit ? 'send' : 'enter'}
      spellCheck={false}
      className={css.field}
      data-placeholder={text ? undefined : placeholder}
      onFocus={() => {
        writeSelection(root.current!, latest.current.selection);
        onFocus?.();
      }}
      onBlur={onBlur}
    />
  );
}

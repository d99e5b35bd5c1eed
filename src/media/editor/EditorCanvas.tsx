/*
 * Shows the picture with its doodles, texts and stickers, and passes what the pointer does to
 * EditorTouch. The size of the canvas goes to the store, the store yields a layout from it, and
 * the layers are placed by that layout. Pointer events are turned into canvas coordinates here;
 * EditorTouch changes the store, and the store's new state brings the layers up to date. Until
 * there is a layout a spinner is shown, or a message when loading failed.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { isShallowEqual, useStore } from '@/base';
import { Spinner } from '@/ui';
import { cssColor, stickerSize } from './ChatImageEditDocument';
import type { ChatImageLayout } from './ChatImageLayout';
import { Doodles } from './Doodles';
import css from './EditorCanvas.module.css';
import { EditorTouch } from './EditorTouch';
import type { EditRenderer } from './EditRenderer';
import { heightOf, type Point, widthOf } from './geometry';
import { type ImageEditorStore, layoutOf } from './ImageEditorStore';
import { labelFont, layOutLabel } from './labels';
import { PictureLayer } from './PictureLayer';

interface LayerProps {
  editor: ImageEditorStore;
  layout: ChatImageLayout;
}

/**
 * Used both for measuring a text and for drawing it, so that the area that answers to a finger
 * fits the letters on screen.
 */
const textWeight = 600;

/** The picture with its edits, under the finger. */
export function EditorCanvas({ editor, renderer }: { editor: ImageEditorStore; renderer: EditRenderer }) {
  const area = useRef<HTMLDivElement>(null);
  // Made once and kept in state, because it remembers the finger it follows. A new one on each
  // render would lose the drag halfway.
  const [touch] = useState(
    () => new EditorTouch(editor, (text, fontSize) => layOutLabel('text', text, fontSize, textWeight)),
  );
  const loadFailed = useStore(editor, (state) => state.loadFailed);
  // Compared by its numbers, so a new layout object with the same rectangle and image size doesn't
  // draw the canvas again.
  const layout = useStore(editor, layoutOf, isSameLayout);

  useEffect(() => {
    // The div is rendered in every state, also while loading or after a failure, so the ref is set
    // when the effect runs.
    const element = area.current!;
    // A browser moves touches near a button onto it, unless what lies under the finger answers to clicks as well.
    element.onclick = () => {};
    const observer = new ResizeObserver(() => {
      editor.resize({ width: element.clientWidth, height: element.clientHeight });
    });
    // Observing an element that has a size also reports that size once, so the editor learns it
    // without waiting for a change.
    observer.observe(element);
    return () => observer.disconnect();
  }, [editor]);

  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    // Button 0 is a finger, a pen tip or the main mouse button; other buttons start nothing.
    if (event.button !== 0) return;
    // Moves and the release keep coming here even when the finger leaves the canvas. Without this
    // a drag could stay open.
    event.currentTarget.setPointerCapture(event.pointerId);
    touch.down(event.pointerId, placeOf(event));
  };
  const onPointerMove = (event: PointerEvent<HTMLElement>) => {
    // A browser may merge several moves into one event. The merged ones give smoother strokes;
    // where the method is absent or its list is empty, the event itself is the one place.
    const events = event.nativeEvent.getCoalescedEvents?.() ?? [];
    const { left, top } = event.currentTarget.getBoundingClientRect();
    const places = (events.length > 0 ? events : [event]).map(({ clientX, clientY }) => ({
      x: clientX - left,
      y: clientY - top,
    }));
    touch.move(event.pointerId, places);
  };

  return (
    <div
      ref={area}
      className={css.canvas}
      data-testid="editor-canvas"
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={(event) => touch.up(event.pointerId, placeOf(event))}
      onPointerCancel={(event) => touch.cancel(event.pointerId)}
      // The click that follows would land on the dialog that a tap opens.
      onTouchEnd={(event) => event.cancelable && event.preventDefault()}
    >
      {loadFailed && <p className={css.failed}>图片加载失败</p>}
      {!loadFailed && !layout && <Spinner className={css.spinner} color="#07c160" />}
      {!loadFailed && layout && (
        <>
          <div className={css.display} style={boxOf(layout)}>
            <PictureLayer editor={editor} renderer={renderer} displayRect={layout.displayRect} />
            <Doodles editor={editor} layout={layout} />
            <Texts editor={editor} layout={layout} />
            <Stickers editor={editor} layout={layout} />
          </div>
          <CropSelection editor={editor} />
        </>
      )}
    </div>
  );
}

/**
 * Overlays have no id, so their index is the key. Dragging one keeps its index and therefore its
 * element.
 */
function Texts({ editor, layout }: LayerProps) {
  const texts = useStore(editor, ({ document }) => document.textOverlays);
  return texts.map(({ text, position, color, fontSize }, index) => (
    <span
      key={index}
      className={css.text}
      style={{
        ...placeIn(layout, position),
        font: labelFont('text', fontSize * layout.labelScale, textWeight),
        color: cssColor(color),
      }}
    >
      {text}
    </span>
  ));
}

function Stickers({ editor, layout }: LayerProps) {
  const stickers = useStore(editor, ({ document }) => document.stickerOverlays);
  // The mark goes away with another tool in hand, though the store may still remember the
  // selection.
  const selected = useStore(editor, ({ tool, selectedSticker }) =>
    tool === 'sticker' ? selectedSticker : undefined,
  );
  const side = stickerSize * layout.labelScale;
  return stickers.map(({ emoji, position }, index) => (
    <span
      key={index}
      className={index === selected ? css.selectedSticker : css.sticker}
      style={{ ...placeIn(layout, position), font: labelFont('emoji', side, 500) }}
    >
      {emoji}
    </span>
  ));
}

/**
 * The selection is in canvas coordinates, so it is drawn beside the display box and not inside it,
 * where the offset of the picture would be added twice.
 */
function CropSelection({ editor }: { editor: ImageEditorStore }) {
  const selection = useStore(editor, ({ tool, cropRect }) => (tool === 'crop' ? cropRect : undefined));
  if (!selection) return null;
  // Dragged past the opposite edge, it is inside out.
  const left = Math.min(selection.left, selection.right);
  const top = Math.min(selection.top, selection.bottom);
  // Inside out, the difference of the edges is negative. With left at 300 and right at 200, the
  // box starts at 200 and is 100 wide.
  const width = Math.abs(widthOf(selection));
  const height = Math.abs(heightOf(selection));
  return (
    <div className={css.crop} style={{ left, top, width, height }} data-testid="crop-selection">
      <i />
      <i />
      <i />
      <i />
    </div>
  );
}

function placeOf({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>): Point {
  const { left, top } = currentTarget.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}

function boxOf({ displayRect }: ChatImageLayout) {
  const { left, top } = displayRect;
  return { left, top, width: widthOf(displayRect), height: heightOf(displayRect) };
}

/** Within the display rectangle. */
function placeIn({ scale }: ChatImageLayout, { x, y }: Point) {
  // Positions are in image pixels. At a scale of 0.5 the image point (400, 300) lies 200 from the
  // left and 150 from the top of the box.
  return { left: x * scale, top: y * scale };
}

/**
 * Other fields of the layout are not compared. One that could change while these two stay the same
 * would not reach the layers.
 */
function isSameLayout(a: ChatImageLayout | undefined, b: ChatImageLayout | undefined): boolean {
  return isShallowEqual(a?.displayRect, b?.displayRect) && isShallowEqual(a?.imageSize, b?.imageSize);
}

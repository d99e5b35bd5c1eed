import { useLayoutEffect, useRef } from 'react';
import { addedStrokes } from './addedStrokes';
import { type ChatDrawStroke, cssColor } from './ChatImageEditDocument';
import type { ChatImageLayout } from './ChatImageLayout';
import css from './EditorCanvas.module.css';
import { previewSide } from './EditRenderer';
import type { ImageEditorStore } from './ImageEditorStore';

/**
 * What was drawn with the brush. While a stroke grows, only its newest part is painted, past React, so that a long one
 * follows the finger like a short one.
 */
export function Doodles({ editor, layout }: { editor: ImageEditorStore; layout: ChatImageLayout }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const { width, height } = layout.imageSize;
  const scale = canvasScale(layout);
  useLayoutEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d')!;
    element.width = Math.ceil(width * scale);
    element.height = Math.ceil(height * scale);
    context.scale(element.width / width, element.height / height);
    context.lineCap = 'round';
    context.lineJoin = 'round';
    const leastWidth = (2 * devicePixelRatio) / scale;

    let painted: readonly ChatDrawStroke[] = [];
    const paint = () => {
      const strokes = editor.state.document.doodleStrokes;
      if (strokes === painted) return;
      let pieces = addedStrokes(painted, strokes);
      if (!pieces) {
        context.clearRect(0, 0, width, height);
        pieces = addedStrokes([], strokes)!;
      }
      for (const { stroke } of pieces) paintStroke(context, stroke, leastWidth);
      painted = strokes;
    };
    paint();
    return editor.subscribe(paint);
  }, [editor, width, height, scale]);
  return <canvas ref={canvas} className={css.doodles} aria-hidden />;
}

/** Canvas pixels for one of the picture: sharp on the screen, and the same over a wide range of zooms. */
function canvasScale({ imageSize, scale, zoom }: ChatImageLayout): number {
  const largest = previewSide() / Math.max(imageSize.width, imageSize.height);
  const enlarged = 2 ** Math.ceil(Math.log2(zoom.scale));
  return Math.min(largest, (scale / zoom.scale) * enlarged * devicePixelRatio);
}

function paintStroke(
  context: CanvasRenderingContext2D,
  { points, color, width }: ChatDrawStroke,
  leastWidth: number,
): void {
  context.strokeStyle = cssColor(color);
  context.lineWidth = Math.max(leastWidth, width);
  context.beginPath();
  for (const { x, y } of points) context.lineTo(x, y);
  // A lone point needs a line to show its round ends, and one of no length doesn't count.
  if (points.length === 1) context.lineTo(points[0]!.x + 0.01, points[0]!.y);
  context.stroke();
}

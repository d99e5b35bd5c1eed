import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useStore } from '@/base';
import { Spinner } from '@/ui';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import css from './EditorCanvas.module.css';
import type { EditRenderer } from './EditRenderer';
import { type Edges, heightOf, turnEdges, widthOf } from './geometry';
import type { ImageEditorStore } from './ImageEditorStore';

interface PictureLayerProps {
  editor: ImageEditorStore;
  renderer: EditRenderer;
  displayRect: Edges;
}

/** The picture with its mosaics, as the renderer makes it. */
export function PictureLayer({ editor, renderer, displayRect }: PictureLayerProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [shown, setShown] = useState<ChatImageEditDocument>();
  const [hasFailed, setFailed] = useState(false);
  const rotationQuarter = useStore(editor, ({ document }) => document.rotationQuarter);
  const cropRectNormalized = useStore(editor, ({ document }) => document.cropRectNormalized);

  useEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d')!;
    let scale = 1;
    renderer.screen = {
      showPicture({ picture, width }, document) {
        element.width = picture.width;
        element.height = picture.height;
        scale = picture.width / width;
        // Chats show clear parts white. On the editor's black, dark words there could not be read.
        context.fillStyle = '#fff';
        context.fillRect(0, 0, element.width, element.height);
        context.drawImage(picture, 0, 0);
        picture.close();
        // In the same frame, or a turned picture would stand wrong for a moment.
        flushSync(() => {
          setShown(document);
          setFailed(false);
        });
      },
      showPatch({ picture, x, y }) {
        context.drawImage(picture, x * scale, y * scale, picture.width * scale, picture.height * scale);
        picture.close();
      },
      showFailure: () => setFailed(true),
    };
    void renderer.show(editor.state.document);
    return () => {
      renderer.screen = undefined;
    };
  }, [editor, renderer]);

  const style = shown && placePicture(shown, { rotationQuarter, cropRectNormalized }, displayRect);
  return (
    <>
      <canvas ref={canvas} className={css.picture} style={style} data-testid="edited-picture" />
      {hasFailed && <p className={css.broken}>无法显示图片</p>}
      {!shown && !hasFailed && <Spinner className={css.spinner} color="#07c160" />}
    </>
  );
}

type Shape = Pick<ChatImageEditDocument, 'rotationQuarter' | 'cropRectNormalized'>;
const whole: Edges = { left: 0, top: 0, right: 1, bottom: 1 };

/**
 * Where a picture made for one shape of the document lies in the display rectangle of another. So a turn or a crop
 * shows at once, while the new picture is still being made.
 */
export function placePicture(made: Shape, wanted: Shape, displayRect: Edges): CSSProperties {
  const turns = (((wanted.rotationQuarter - made.rotationQuarter) % 4) + 4) % 4;
  let part = made.cropRectNormalized ?? whole;
  for (let turn = 0; turn < turns; turn++) part = turnEdges(part, 1);
  const shownPart = wanted.cropRectNormalized ?? whole;
  const scaleX = widthOf(displayRect) / widthOf(shownPart);
  const scaleY = heightOf(displayRect) / heightOf(shownPart);
  const turnedWidth = widthOf(part) * scaleX;
  const turnedHeight = heightOf(part) * scaleY;
  const [width, height] = turns % 2 === 0 ? [turnedWidth, turnedHeight] : [turnedHeight, turnedWidth];
  return {
    left: (part.left - shownPart.left) * scaleX + (turnedWidth - width) / 2,
    top: (part.top - shownPart.top) * scaleY + (turnedHeight - height) / 2,
    width,
    height,
    transform: turns ? `rotate(${turns * 90}deg)` : undefined,
  };
}

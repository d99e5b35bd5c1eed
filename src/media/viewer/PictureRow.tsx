/*
 * Draws the pictures in a row and connects them to a `PictureStage`. Pointer events reach the
 * stage in the area's own coordinates; it answers by writing transforms straight to the elements,
 * so movement needs no React render, and reports turns and zoom to the store, taps and presses to
 * the page. React decides which pictures are mounted and how large they are. The area has to be
 * measured first: without `screen` no picture is mounted, and each `Picture` gives the stage its
 * box once size and address are known.
 */
import { type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { systemClock, useStore } from '@/base';
import type { PixelSize } from '@/platform';
import { BrokenImageIcon, Spinner, useImage } from '@/ui';
import css from './ImagePreviewPage.module.css';
import type { ImageViewerStore } from './ImageViewerStore';
import { gapPx, PictureStage } from './PictureStage';
import { boxOf, type Zoom } from './zoom';

export type RowControls = Pick<PictureStage, 'cancelPress' | 'jump' | 'reset'>;

interface PictureRowProps {
  viewer: ImageViewerStore;
  controls: (stage: RowControls) => void;
  onTap: () => void;
  onPress: () => void;
}

/**
 * Wrapped in arrows because the browser's functions throw when called as methods of another
 * object.
 */
const frames = {
  request: (run: (atMs: number) => void) => requestAnimationFrame(run),
  cancel: (id: number) => cancelAnimationFrame(id),
};

/** The pictures side by side. Those next to the one on display are there already. */
export function PictureRow({ viewer, controls, onTap, onPress }: PictureRowProps) {
  const area = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLDivElement>(null);
  // The stage is made once but the callbacks may change with every render; through this ref it
  // calls the latest ones.
  const tell = useRef({ onTap, onPress });
  tell.current = { onTap, onPress };
  const index = useStore(viewer, (state) => state.index);
  const [screen, setScreen] = useState<PixelSize>();
  // The one that was tapped has the first frames to itself.
  const [hasOthers, setHasOthers] = useState(false);
  useEffect(() => {
    // A finger on the row brings the neighbours in sooner, see `onPointerDown`.
    const timer = setTimeout(() => setHasOthers(true), 350);
    return () => clearTimeout(timer);
  }, []);
  // Made once, with the start index and the number of pictures as they are at the first render.
  const [stage] = useState(
    () =>
      new PictureStage(
        viewer.state.index,
        viewer.pictures.length,
        {
          placeRow(x) {
            if (row.current) row.current.style.transform = `translateX(${x}px)`;
          },
          placePicture(at, { scale, x, y }: Zoom) {
            // Only mounted pictures with an address have such an element; for the others the call
            // does nothing. That is why `Picture` waits for its address before it calls `setBox`.
            const picture = row.current?.querySelector<HTMLElement>(`[data-picture="${at}"]`);
            if (picture) picture.style.transform = `translate(${x}px, ${y}px) scale(${scale})`;
          },
          turned: (at) => viewer.turnTo(at),
          zoomed: (isZoomedIn) => viewer.setZoomedIn(isZoomedIn),
          tapped: () => tell.current.onTap(),
          pressed: () => tell.current.onPress(),
        },
        systemClock,
        frames,
      ),
  );

  // A layout effect, so that the size is known and the pictures are mounted before the first
  // paint.
  useLayoutEffect(() => {
    const element = area.current!;
    const measure = () => {
      const size = { width: element.clientWidth, height: element.clientHeight };
      // A hidden or collapsed area measures 0; the last usable size is kept.
      if (size.width < 1 || size.height < 1) return;
      stage.resize(size);
      // Returning the old object spares a render when nothing changed, as with the observer's
      // first report, which comes as soon as it starts.
      setScreen((was) => (was?.width === size.width && was.height === size.height ? was : size));
    };
    measure();
    // Handed out after the first measurement, so that a caller gets a stage that has been given
    // its screen size, if there was one.
    controls(stage);
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => {
      observer.disconnect();
      stage.close();
    };
  }, [stage, controls]);

  // Turns window coordinates into those of the area: with `left` at 10, a finger at `clientX` 210
  // is passed on as x 200.
  const on = (act: (id: number, at: { x: number; y: number }) => void) => (event: PointerEvent) => {
    const { left, top } = area.current!.getBoundingClientRect();
    act(event.pointerId, { x: event.clientX - left, y: event.clientY - top });
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the bars have a button for what the fingers do.
    <div
      ref={area}
      className={css.area}
      onPointerDown={(event) => {
        // Touches and the main mouse button report 0; other buttons start no gesture.
        if (event.button !== 0) return;
        // With the pointer captured, its moves and its release still arrive here after it has left
        // the area.
        event.currentTarget.setPointerCapture(event.pointerId);
        // A swipe may follow, and the next picture must be mounted before it comes into view.
        setHasOthers(true);
        on((id, at) => stage.down(id, at))(event);
      }}
      onPointerMove={on((id, at) => stage.move(id, at))}
      onPointerUp={on((id) => stage.up(id))}
      onPointerCancel={on((id) => stage.cancel(id))}
      // The click that follows would land on the sheet that a long press opens.
      onTouchEnd={(event) => event.cancelable && event.preventDefault()}
      onContextMenu={(event) => event.preventDefault()}
    >
      <div ref={row} className={css.row}>
        {screen &&
          (hasOthers ? [index - 1, index, index + 1] : [index]).map(
            (at) =>
              viewer.pictures[at] && (
                <Picture
                  key={at}
                  at={at}
                  viewer={viewer}
                  stage={stage}
                  screen={screen}
                  isShown={at === index}
                />
              ),
          )}
      </div>
    </div>
  );
}

interface PictureProps {
  at: number;
  viewer: ImageViewerStore;
  stage: PictureStage;
  screen: PixelSize;
  isShown: boolean;
}

function Picture({ at, viewer, stage, screen, isShown }: PictureProps) {
  // Once the original is loaded, this address changes while the key stays the same, so the
  // component keeps its size and state.
  const url = useStore(viewer, (state) => state.displayUrls[at]!);
  const slide = useRef<HTMLDivElement>(null);
  const { address, state, onError } = useImage(url, slide);
  // Without a message, or without measures in it, both are 0 and `size` stays undefined until the
  // image has loaded.
  const { mediaWidth = 0, mediaHeight = 0 } = viewer.pictures[at]!.message ?? {};
  // What the message says lets the picture stand in its place with the first frame.
  const [size, setSize] = useState(() =>
    mediaWidth > 0 && mediaHeight > 0 ? { width: mediaWidth, height: mediaHeight } : undefined,
  );
  const [isSeen, setSeen] = useState(false);
  const box = size && boxOf(size, screen);
  const isThere = address !== undefined;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the box follows from the size and the screen.
  useLayoutEffect(() => {
    // `setSize` stores a new object at each load, so the stage gets the box again when an original
    // replaces the picture.
    if (box && isThere) stage.setBox(at, box);
  }, [stage, at, size, screen, isThere]);

  return (
    <div ref={slide} className={css.slide} style={{ left: at * (screen.width + gapPx), width: screen.width }}>
      {state === 'failed' ? (
        <BrokenImageIcon size={56} color="#ffffff8a" />
      ) : (
        <>
          {(!address || !size) && <Spinner size={48} color="#ffffff8a" />}
          {address && (
            <img
              src={address}
              alt={isShown ? '图片' : ''}
              data-picture={at}
              className={size ? (isSeen ? css.seen : css.picture) : css.unmeasured}
              style={box && { width: box.width, height: box.height }}
              draggable={false}
              decoding={isShown ? 'sync' : 'async'}
              onError={onError}
              onLoad={({ currentTarget: image }) => {
                const { naturalWidth: width, naturalHeight: height } = image;
                // The file's real measures replace those from the message. An image that reports 0
                // keeps what was known, since a box can't be made from it.
                if (width > 0 && height > 0) setSize({ width, height });
                // Before there is something to see, the ground would flash.
                image.decode().then(
                  () => setSeen(true),
                  () => {},
                );
              }}
            />
          )}
        </>
      )}
    </div>
  );
}

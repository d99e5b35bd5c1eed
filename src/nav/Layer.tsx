import { type MouseEvent, memo, useLayoutEffect, useMemo, useRef } from 'react';
import type { PageFallback } from './CrashGuard';
import { attachDrag, isScrolledDown } from './drag';
import css from './Layer.module.css';
import { LayerContent } from './LayerContent';
import { Motion, partsOf } from './motion';
import type { Entry } from './Navigator';
import { nav } from './nav';
import { TapShield } from './TapShield';
import { useLayerFocus } from './useLayerFocus';
import { LayerContext } from './usePage';

interface LayerProps {
  entry: Entry;
  isTop: boolean;
  isHidden: boolean;
  fallback: PageFallback;
}

const edgePx = 24;

/** One entry of the stack on the screen, its way in and out, and the finger that drags it away. */
export const Layer = memo(function Layer({ entry, isTop, isHidden, fallback }: LayerProps) {
  const { id, kind, options, controls, content } = entry;
  const {
    dismissible = true,
    draggable = true,
    barrier,
    transition,
    isWide,
    isUnasked,
    mayEnd,
    label,
  } = options;
  const isLeaving = entry.phase === 'leaving';
  const layer = useRef<HTMLElement>(null);
  const surface = useRef<HTMLDivElement>(null);
  const edge = useRef<HTMLDivElement>(null);
  const motion = useRef<Motion>(null);
  const hasComeIn = useRef(false);
  const earlyFingers = useRef(new Set<number>());

  useLayoutEffect(() => {
    const moving = new Motion(kind, () => partsOf(layer.current!, kind, transition));
    motion.current = moving;
    const settle = () => {
      hasComeIn.current = true;
      nav.settle(id);
    };
    moving.enter(settle);
    const isEdgeDrag = kind === 'page' && transition !== 'fade';
    const isSheetDrag = kind === 'sheet' && dismissible && draggable;
    const detach =
      (isEdgeDrag || isSheetDrag) &&
      attachDrag(surface.current!, {
        axis: isEdgeDrag ? 'x' : 'y',
        area: isEdgeDrag ? edge.current! : surface.current!,
        canStart: (touch, target) =>
          isEdgeDrag
            ? touch.clientX - layer.current!.getBoundingClientRect().left < edgePx
            : !isScrolledDown(target, surface.current!),
        onMove(progress) {
          nav.unsettle(id);
          moving.hold(progress);
        },
        onEnd(isOut) {
          if (!isOut || !controls.back()) moving.enter(settle);
        },
      });
    return () => {
      if (detach) detach();
      moving.stop();
    };
  }, [id, kind, transition, dismissible, draggable, controls]);

  useLayoutEffect(() => {
    if (isLeaving) motion.current!.leave(() => nav.settle(id));
  }, [isLeaving, id]);

  useLayerFocus(surface, isLeaving);

  const context = useMemo(() => ({ id, controls }), [id, controls]);

  const onClick = (event: MouseEvent) => {
    const isOutside = event.target === layer.current?.firstElementChild || event.target === surface.current;
    const { pointerId } = event.nativeEvent as PointerEvent;
    if (isOutside && dismissible && !earlyFingers.current.has(pointerId)) controls.back();
  };

  /** A quick finger beside a sheet that is still coming up means the sheet. */
  const onPointerDown = ({ pointerId }: { pointerId: number }) => {
    earlyFingers.current.delete(pointerId);
    if (kind !== 'sheet' || hasComeIn.current) return;
    earlyFingers.current.add(pointerId);
    // Keys that are hit without looking are to be in place for the first finger.
    if (surface.current!.querySelector('[data-keypad]')) motion.current!.finish();
  };

  const isModal = kind !== 'page';
  return (
    <section
      ref={layer}
      data-kind={kind}
      onPointerDown={onPointerDown}
      inert={isLeaving && !mayEnd}
      aria-hidden={!isTop || undefined}
      className={`${css.layer} ${css[kind]} ${isWide ? css.wide : ''} ${isHidden ? css.hidden : ''}`}
    >
      {/* biome-ignore lint/a11y: the keyboard's way out is Escape. */}
      {isModal && <div className={css.barrier} style={{ background: barrier }} onClick={onClick} />}
      {isUnasked && <TapShield />}
      {/* biome-ignore lint/a11y: as above; only a popup's surface has room beside its content. */}
      <div
        ref={surface}
        inert={isLeaving}
        className={css.surface}
        tabIndex={-1}
        role={isModal && !isLeaving ? 'dialog' : undefined}
        aria-modal={(isModal && !isLeaving) || undefined}
        aria-label={label}
        onClick={kind === 'popup' ? onClick : undefined}
      >
        {kind === 'page' && <div ref={edge} className={css.edge} style={{ width: edgePx }} />}
        <LayerContext value={context}>
          <LayerContent content={content} kind={kind} close={controls.close} fallback={fallback} />
        </LayerContext>
      </div>
    </section>
  );
});

import { type PointerEvent, useLayoutEffect, useRef, useState } from 'react';
import { systemClock } from '@/base';
import { PictureStage } from '@/media';
import { usePage } from '@/nav';
import { AppBar, CertWatermarkOverlay, SecureScreenScope } from '@/ui';
import css from './CertPreviewPage.module.css';
import { addressOf, refuseToSave, usageNote } from './certs';

const frames = {
  request: (run: (atMs: number) => void) => requestAnimationFrame(run),
  cancel: (id: number) => cancelAnimationFrame(id),
};

/** A certificate on the whole screen, to be moved and pinched. */
export function CertPreviewPage({ title, picture }: { title: string; picture: string }) {
  const page = usePage();
  const area = useRef<HTMLDivElement>(null);
  const sheet = useRef<HTMLDivElement>(null);
  const [stage] = useState(
    () =>
      new PictureStage(
        0,
        1,
        {
          placeRow: () => {},
          placePicture: (_index, { scale, x, y }) => {
            if (sheet.current) sheet.current.style.transform = `translate(${x}px, ${y}px) scale(${scale})`;
          },
          turned: () => {},
          zoomed: () => {},
          tapped: () => {},
          pressed: refuseToSave,
        },
        systemClock,
        frames,
      ),
  );

  useLayoutEffect(() => {
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = area.current!;
      stage.resize({ width, height });
      stage.setBox(0, { width, height, start: { scale: 1, x: 0, y: 0 }, least: 1, most: 4 });
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(area.current!);
    return () => {
      observer.disconnect();
      stage.close();
    };
  }, [stage]);

  const on = (act: (id: number, at: { x: number; y: number }) => void) => (event: PointerEvent) => {
    const { left, top } = area.current!.getBoundingClientRect();
    act(event.pointerId, { x: event.clientX - left, y: event.clientY - top });
  };
  return (
    <SecureScreenScope>
      <div className={css.page}>
        <AppBar title={title} onBack={page.back} />
        {/* biome-ignore lint/a11y/noStaticElementInteractions: fingers only look closer here. */}
        <div
          ref={area}
          className={css.area}
          onPointerDown={on((id, at) => stage.down(id, at))}
          onPointerMove={on((id, at) => stage.move(id, at))}
          onPointerUp={on((id) => stage.up(id))}
          onPointerCancel={on((id) => stage.cancel(id))}
          onContextMenu={(event) => event.preventDefault()}
        >
          <div ref={sheet} className={css.sheet}>
            <img src={addressOf(picture)} alt={title} draggable={false} />
            <CertWatermarkOverlay />
          </div>
        </div>
        <p className={css.note}>{usageNote}</p>
      </div>
    </SecureScreenScope>
  );
}

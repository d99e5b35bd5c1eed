/*
 * Layers a canvas of moving bubbles between blurred-in colour shapes and the page's content.
 * Mounting starts one animation, whose first paint comes from the size observer; after that each
 * paint asks for the next frame. Unmounting runs the function that the animation gave back, which
 * ends both the observer and the pending frame. Where reduced motion is preferred, the bubbles are
 * painted only when the canvas gets a size.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { type Bubble, bubbleAt, loopMs, makeBubbles } from './bubbles';
import css from './LoginBubbleBackground.module.css';

/** Soap bubbles rising behind the sign-in pages. It is light in both themes. */
export function LoginBubbleBackground({ children }: { children: ReactNode }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => animate(canvas.current!), []);
  return (
    <div className={css.background}>
      <i className={css.green} />
      <i className={css.blue} />
      <i className={css.lime} />
      <canvas ref={canvas} className={css.bubbles} />
      <div className={css.content}>{children}</div>
    </div>
  );
}

function animate(canvas: HTMLCanvasElement): () => void {
  const context = canvas.getContext('2d')!;
  const bubbles = makeBubbles();
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  // At a ratio of 3 the canvas still holds 2 × 2 pixels for each CSS pixel, which keeps painting
  // cheaper.
  const scale = Math.min(2, devicePixelRatio);
  const start = performance.now();
  let frame = 0;

  const paint = (now: number) => {
    const { clientWidth: width, clientHeight: height } = canvas;
    context.setTransform(scale, 0, 0, scale, 0, 0);
    context.clearRect(0, 0, width, height);
    for (const bubble of bubbles) {
      // A frame's time stamp can be a little earlier than `start`; below zero the remainder in
      // `bubbleAt` could turn negative.
      const { x, y, opacity } = bubbleAt(bubble, Math.max(0, now - start) / loopMs, width, height);
      drawBubble(context, bubble, x, y, opacity);
    }
    if (!isStill) frame = requestAnimationFrame(next);
  };
  // A page that lies under another one costs nothing.
  const next = (now: number) => {
    if (getComputedStyle(canvas).visibility === 'visible') paint(now);
    else frame = requestAnimationFrame(next);
  };
  const resize = () => {
    // Setting the size wipes the canvas and resets its transform, so the picture is painted again
    // at once. The waiting frame is cancelled first, or two loops would run side by side.
    canvas.width = canvas.clientWidth * scale;
    canvas.height = canvas.clientHeight * scale;
    cancelAnimationFrame(frame);
    paint(performance.now());
  };
  const observer = new ResizeObserver(resize);
  observer.observe(canvas);
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  };
}

function drawBubble(
  context: CanvasRenderingContext2D,
  { radius }: Bubble,
  x: number,
  y: number,
  opacity: number,
) {
  const circle = (cx: number, cy: number, rx: number, ry = rx) => {
    context.beginPath();
    context.ellipse(cx, cy, rx, ry, 0, 0, 2 * Math.PI);
  };
  const white = (part: number) => `rgb(255 255 255 / ${part * opacity})`;
  // With radius 20 at (100, 100) the light sits at (93, 92).
  const [lightX, lightY] = [x - 0.35 * radius, y - 0.4 * radius];
  const body = context.createRadialGradient(lightX, lightY, 0, lightX, lightY, 1.9 * radius);
  body.addColorStop(0, white(0.95));
  body.addColorStop(0.35, `rgb(7 193 96 / ${0.18 * opacity})`);
  body.addColorStop(0.7, `rgb(79 195 247 / ${0.12 * opacity})`);
  body.addColorStop(1, white(0.05));
  context.fillStyle = body;
  circle(x, y, radius);
  context.fill();

  context.strokeStyle = white(0.85);
  context.lineWidth = 1.1;
  circle(x, y, 0.96 * radius);
  context.stroke();

  context.fillStyle = white(0.9);
  circle(x - 0.32 * radius, y - 0.38 * radius, 0.16 * radius);
  context.fill();

  context.fillStyle = white(0.35);
  circle(x + 0.28 * radius, y + 0.22 * radius, 0.11 * radius, 0.05 * radius);
  context.fill();
}

import { clamp, debugLog } from '@/base';
import { easeInOut, easeOutCubic } from './easing';
import { type SandParticle, sampleParticles } from './sand';

const totalMs = 1000;
/** The share of the time in which the sand takes the picture away, from left to right. */
const sweep = 0.8;
/** How far the canvas reaches beyond the element on every side. */
const margin = 140;
const maxPixelRatio = 2.5;

interface Sand {
  picture: HTMLCanvasElement;
  grains: readonly SandParticle[];
  width: number;
  height: number;
}

export const VemoSandShatter = {
  /**
   * Blows an element away as sand, over everything else. `onHide` is called when its picture has taken its place.
   * False when the effect can't be shown, or isn't wanted.
   */
  async play(element: HTMLElement, onHide: () => void): Promise<boolean> {
    const { width, height, left, top } = element.getBoundingClientRect();
    const isInSight = top < innerHeight && top + height > 0;
    if (width < 2 || height < 2 || !isInSight) return false;
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return false;
    let sand: Sand;
    try {
      sand = await capture(element, width, height);
    } catch (error) {
      debugLog('[moments]', 'no sand:', error);
      return false;
    }
    const canvas = document.createElement('canvas');
    const ratio = Math.min(devicePixelRatio, maxPixelRatio);
    canvas.width = (width + 2 * margin) * ratio;
    canvas.height = (height + 2 * margin) * ratio;
    // The page is as wide as a phone and may stand in the middle of a wide window.
    const page = document.body.getBoundingClientRect();
    const { bottom } = (scrollerOf(element) ?? document.body).getBoundingClientRect();
    Object.assign(canvas.style, {
      position: 'fixed',
      left: `${left - page.left - margin}px`,
      top: `${top - page.top - margin}px`,
      width: `${width + 2 * margin}px`,
      maxWidth: 'none',
      zIndex: '1000',
      pointerEvents: 'none',
      // The part of a long element that lies behind what stands below its list stays there.
      clipPath: `inset(0 0 ${Math.max(0, top + height + margin - bottom)}px)`,
    });
    const pen = canvas.getContext('2d')!;
    pen.scale(ratio, ratio);
    pen.translate(margin, margin);
    draw(pen, sand, 0);
    document.body.append(canvas);
    onHide();
    await run((time) => draw(pen, sand, time));
    canvas.remove();
    return true;
  },
};

function scrollerOf(element: HTMLElement): HTMLElement | null {
  let parent = element.parentElement;
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) parent = parent.parentElement;
  return parent;
}

async function capture(element: HTMLElement, width: number, height: number): Promise<Sand> {
  const { domToCanvas } = await import('modern-screenshot');
  const picture = await domToCanvas(element, {
    scale: Math.min(devicePixelRatio, maxPixelRatio),
    width,
    height,
  });
  const pixels = picture.getContext('2d')!.getImageData(0, 0, picture.width, picture.height);
  return { picture, grains: sampleParticles(pixels, { width, height }), width, height };
}

/** Calls `paint` with 0 to 1. Ends in time also where no frames are painted, as in a tab behind others. */
function run(paint: (time: number) => void): Promise<void> {
  const start = performance.now();
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, totalMs + 200);
    const frame = () => {
      const time = (performance.now() - start) / totalMs;
      if (time < 1) {
        paint(time);
        requestAnimationFrame(frame);
      } else {
        clearTimeout(timer);
        resolve();
      }
    };
    requestAnimationFrame(frame);
  });
}

function draw(pen: CanvasRenderingContext2D, { picture, grains, width, height }: Sand, time: number): void {
  pen.clearRect(-margin, -margin, width + 2 * margin, height + 2 * margin);
  const edge = easeInOut(clamp(time / sweep, 0, 1)) * width;
  if (edge < width - 0.5) {
    const [sx, sy] = [picture.width / width, picture.height / height];
    pen.drawImage(picture, edge * sx, 0, (width - edge) * sx, height * sy, edge, 0, width - edge, height);
  }
  for (const { x, y, colour, alpha, size, vx, vy, spin } of grains) {
    const start = clamp(x / width, 0, 1) * sweep;
    if (time < start) continue;
    const flight = easeOutCubic(clamp((time - start) / Math.max(0.18, 1 - start), 0, 1));
    const side = size * (1 - 0.88 * flight);
    const opacity = (1 - flight) * alpha;
    if (side < 0.15 || opacity <= 0.02) continue;
    pen.save();
    pen.globalAlpha = opacity;
    pen.fillStyle = colour;
    pen.translate(x + vx * flight, y + vy * flight);
    pen.rotate(spin * flight);
    pen.fillRect(-side / 2, -side * 0.425, side, side * 0.85);
    pen.restore();
  }
}

/** The picture editor without the app around it, on which editor.spec.ts tries it in a real browser. */
import { openImageEditor } from '@/media';
import { NavHost, nav } from '@/nav';
import { localFile } from '@/platform';
import { PageFallback, ToastHost } from '@/ui';
import '@/ui/theme.css';
import { createRoot } from 'react-dom/client';

nav.loadPage = () => import('@/media/editor/ChatImageEditorPage');

/** Noise in which every pixel differs from its neighbours: whatever stays readable can be told. */
async function noise(width: number, height: number, type = 'image/png'): Promise<Blob> {
  const pixels = new ImageData(width, height);
  const words = new Uint32Array(pixels.data.buffer);
  let state = 1;
  for (let at = 0; at < words.length; at++) {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    words[at] = (state >>> 8) | 0xff000000;
  }
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.putImageData(pixels, 0, 0);
  return canvas.convertToBlob({ type });
}

const harness = {
  source: new Blob(),
  result: undefined as Awaited<ReturnType<typeof openImageEditor>>,
  isClosed: false,
  async edit(width: number, height: number, type?: string) {
    harness.open(await noise(width, height, type));
  },
  open(source: Blob) {
    harness.source = source;
    harness.isClosed = false;
    void openImageEditor(localFile(source, 'photo')).then((result) => {
      harness.result = result;
      harness.isClosed = true;
    });
  },
};

export type Harness = typeof harness;

createRoot(document.getElementById('root') as HTMLElement).render(
  <>
    <NavHost root={<main>相册</main>} fallback={PageFallback} />
    <ToastHost />
  </>,
);
Object.assign(window, { harness });

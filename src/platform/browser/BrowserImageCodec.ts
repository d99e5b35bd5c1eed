import { WorkerClient } from '@/base';
import type { ImageCodec, Picture, PixelSize } from '../ImageCodec';
import type { ImageFunctions } from './imageWorker';

export class BrowserImageCodec implements ImageCodec {
  private readonly worker = new WorkerClient<ImageFunctions>(
    () => new Worker(new URL('./imageWorker.ts', import.meta.url), { type: 'module' }),
  );

  async probe(blob: Blob): Promise<PixelSize | undefined> {
    const { headerBytes, sizeInHeader } = await import('./sizeInHeader');
    const header = new DataView(await blob.slice(0, headerBytes).arrayBuffer());
    return sizeInHeader(header) ?? this.worker.call('measure', blob);
  }

  async decode(blob: Blob, maxSide = 0): Promise<Picture | undefined> {
    const held = await this.worker.call('decode', { blob, maxSide });
    return held && this.picture(held);
  }

  private picture({ id, width, height }: PixelSize & { id: number }): Picture {
    return {
      width,
      height,
      resize: async (width, height) => this.picture(await this.worker.call('resize', { id, width, height })),
      encodeJpeg: (quality) => this.worker.call('encode', { id, type: 'image/jpeg', quality }),
      encodePng: () => this.worker.call('encode', { id, type: 'image/png', quality: 100 }),
      release: () => void this.worker.call('release', id),
    };
  }
}

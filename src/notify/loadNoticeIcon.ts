import { dataAddress, imageCodec, imageStore } from '@/platform';
import { MediaUrl } from '@/service';

const maxSide = 192;

/** The picture as an address that holds it whole: neither the system nor a shell can read the page's own files. */
export async function loadNoticeIcon(url: string): Promise<string | undefined> {
  const source = MediaUrl.provider(url);
  const file = source && (await imageStore.file(source));
  const picture = file && (await imageCodec.decode(file, maxSide));
  if (!picture) return undefined;
  try {
    return await dataAddress(await picture.encodeJpeg(85));
  } finally {
    picture.release();
  }
}

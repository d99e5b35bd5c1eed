/*
 * Paints a PNG poster with the user's payment code on the artwork. The artwork and the user's face
 * are decoded side by side, posterLayout says where things go, and the layers are painted from the
 * back: artwork, white plate, code, amount. The face is first framed as a badge and painted into
 * the middle of the code, each on a canvas of its own. An avatar that is missing or can't be
 * decoded gives way to a letter, while a failed artwork, code or PNG rejects the whole poster.
 */
import { clamp } from '@/base';
import { imageStore } from '@/platform';
import { MediaUrl } from '@/service';
import { colorFor, isBadAvatar, letterFor, qrMatrix } from '@/ui';
import { posterLayout } from './posterLayout';
import artworkAddress from './receiveArtwork.svg?url';

const dark = '#191919';
const scale = 2;

export const ReceiveQrPoster = {
  /** A picture with the user's code, to print or to send. The label is empty where the payer chooses the amount. */
  async compose(amountLabel: string, avatar: string, name: string, codeText: string): Promise<Blob> {
    if (!codeText) throw new Error('收款码数据为空');
    const [artwork, face] = await Promise.all([decodeArtwork(), decodeAvatar(avatar, name)]);
    const width = Math.round(artwork.naturalWidth * scale);
    const height = Math.round(artwork.naturalHeight * scale);
    const label = amountLabel.trim();
    const { code, badge, amount } = posterLayout(width, height, label !== '');
    const { canvas, brush } = newCanvas(width, height);
    brush.drawImage(artwork, 0, 0, width, height);

    // The plate reaches 2% beyond the code on every side, which keeps a white border between the
    // modules and the artwork. A side of 500 gives an edge of 10 and a plate of 520.
    const edge = 0.02 * code.side;
    brush.fillStyle = '#ffffff';
    const plate = code.side + 2 * edge;
    fillRounded(brush, code.left - edge, code.top - edge, plate, 0.04 * code.side);
    // The code is painted on a whole number of pixels between 256 and 1024 and then scaled to its
    // place, since the side in the layout need not suit whole modules.
    const picture = paintCode(codeText, paintBadge(face, badge), clamp(Math.round(code.side), 256, 1024));
    brush.drawImage(picture, code.left, code.top, code.side, code.side);

    if (label) {
      const lineHeight = amount.fontSize * 1.1;
      brush.fillStyle = dark;
      brush.font = `bold ${amount.fontSize}px sans-serif`;
      brush.textAlign = 'center';
      brush.textBaseline = 'middle';
      // The layout gives the top of the line, but the text is drawn from its middle, so half the
      // line height is added. The width passed to fillText squeezes a long label instead of
      // letting it run over.
      const middle = amount.topFor(lineHeight) + lineHeight / 2;
      brush.fillText(label, amount.centre, middle, amount.maxWidth);
    }
    const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    if (!png?.size) throw new Error('生成海报失败');
    return png;
  },
};

type Brush = CanvasRenderingContext2D;

function newCanvas(width: number, height = width): { canvas: HTMLCanvasElement; brush: Brush } {
  const canvas = document.createElement('canvas');
  // The size comes before any setting of the brush, because changing it resets the context.
  canvas.width = width;
  canvas.height = height;
  const brush = canvas.getContext('2d');
  if (!brush) throw new Error('生成海报失败');
  brush.imageSmoothingQuality = 'high';
  return { canvas, brush };
}

function fillRounded(brush: Brush, left: number, top: number, side: number, radius: number): void {
  brush.beginPath();
  brush.roundRect(left, top, side, side, radius);
  brush.fill();
}

async function decodeArtwork(): Promise<HTMLImageElement> {
  const artwork = new Image();
  artwork.src = artworkAddress;
  // Drawing needs a decoded image with known natural sizes. This waits for both, and rejects if
  // the artwork can't be loaded.
  await artwork.decode();
  return artwork;
}

type Face = ImageBitmap | HTMLCanvasElement;

/** The picture's own bytes are drawn: one fetched by the page itself may not be read back from a canvas. */
async function decodeAvatar(avatar: string, name: string): Promise<Face> {
  const source = isBadAvatar(avatar) ? undefined : MediaUrl.provider(avatar);
  const file = source && (await imageStore.file(source));
  // An empty file and one that is no readable picture both end as undefined, which leads to the
  // letter.
  const picture = file?.size ? await createImageBitmap(file).catch(() => undefined) : undefined;
  return picture ?? paintLetter(name);
}

function paintLetter(name: string): HTMLCanvasElement {
  const { canvas, brush } = newCanvas(256);
  brush.fillStyle = colorFor(name);
  brush.fillRect(0, 0, 256, 256);
  brush.fillStyle = '#ffffff';
  brush.font = '600 107.52px sans-serif';
  brush.textAlign = 'center';
  brush.textBaseline = 'middle';
  brush.fillText(letterFor(name), 128, 136);
  return canvas;
}

/** The face in a white frame, cut to a square. */
function paintBadge(face: Face, size: number): HTMLCanvasElement {
  const { canvas, brush } = newCanvas(size);
  brush.fillStyle = '#ffffff';
  fillRounded(brush, 0, 0, size, 0.18 * size);
  const inset = 0.06 * size;
  const side = size - 2 * inset;
  brush.beginPath();
  brush.roundRect(inset, inset, side, side, 0.14 * size);
  // The clip must be in place before the face is drawn. It is not undone, as this canvas takes
  // nothing afterwards.
  brush.clip();
  // The larger ratio makes the face cover the square, and the overhang is clipped evenly. At size
  // 100 the side is 88, so a face of 200 by 100 grows by 0.88 to 176 by 88 and starts at -38.
  const grow = Math.max(side / face.width, side / face.height);
  const [width, height] = [face.width * grow, face.height * grow];
  brush.drawImage(face, (size - width) / 2, (size - height) / 2, width, height);
  return canvas;
}

function paintCode(text: string, badge: HTMLCanvasElement, size: number): HTMLCanvasElement {
  const matrix = qrMatrix(text);
  if (!matrix) throw new Error('生成海报失败');
  const { canvas, brush } = newCanvas(size);
  // Whole pixels, or fine light lines would run between the modules.
  const edge = (index: number) => Math.round((index * size) / matrix.length);
  brush.fillStyle = dark;
  matrix.forEach((row, y) => {
    row.forEach((isDark, x) => {
      // Each width is the difference of two rounded edges, so neighbours meet exactly. With 25
      // modules on 256 pixels the edges fall at 0, 10, 20 and 31, giving widths of 10, 10 and 11.
      if (isDark) brush.fillRect(edge(x), edge(y), edge(x + 1) - edge(x), edge(y + 1) - edge(y));
    });
  });
  // The badge hides the modules beneath it, just under 5% of the area, and a scanner has to make
  // up for them by the code's error correction. A larger share would make the code harder to read.
  const side = 0.22 * size;
  brush.drawImage(badge, (size - side) / 2, (size - side) / 2, side, side);
  return canvas;
}

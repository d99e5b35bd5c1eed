/*
 * Builds a PDF in memory as a list of strings and blobs, keeping a running byte count so that the
 * table at the end can say where each object starts. Objects are numbered in the order they are
 * written: catalog 1, page tree 2, then a page, its drawing and its image for each JPEG.
 * References are worked out ahead from that order, so an object can't be moved or added without
 * changing the arithmetic.
 */
import { sheetHeight, sheetWidth } from './sheetSize';

const [width, height] = ['595.0', '842.0'];

/** A PDF with each JPEG on an A4 page of its own. */
export function writePdf(jpegs: readonly Blob[], title: string): Blob {
  const parts: (string | Blob)[] = [];
  const encoder = new TextEncoder();
  let size = 0;
  const write = (...more: (string | Blob)[]) => {
    for (const part of more) {
      parts.push(part);
      // A Blob stores strings as UTF-8, so bytes count here and not characters: "âãÏÓ" takes
      // eight.
      size += typeof part === 'string' ? encoder.encode(part).length : part.size;
    }
  };
  const offsets: number[] = [];
  const writeObject = (...content: (string | Blob)[]) => {
    // Must come before the write, while size is still the object's first byte.
    offsets.push(size);
    write(`${offsets.length} 0 obj`, ...content, 'endobj\n');
  };

  // The second line tells programs that the file isn't text.
  write('%PDF-1.4\n%âãÏÓ\n');
  writeObject('<< /Type /Catalog /Pages 2 0 R >>');
  const kids = jpegs.map((_, index) => `${3 * index + 3} 0 R`).join(' ');
  writeObject(`<< /Type /Pages /Kids [${kids}] /Count ${jpegs.length} >>`);
  jpegs.forEach((jpeg, index) => {
    // For index 1 the page is object 6, its drawing 7 and its image 8.
    const page = 3 * index + 3;
    writeObject(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${width} ${height}] /Contents ${page + 1} 0 R `,
      `/Resources << /XObject << /Im${index} ${page + 2} 0 R >> >> >>`,
    );
    const drawing = `q ${width} 0 0 ${height} 0 0 cm /Im${index} Do Q\n`;
    writeObject(`<< /Length ${drawing.length} >>stream\n`, drawing, '\nendstream\n');
    writeObject(
      `<< /Type /XObject /Subtype /Image /Width ${sheetWidth} /Height ${sheetHeight} /ColorSpace /DeviceRGB `,
      `/BitsPerComponent 8 /Filter /DCTDecode /Length ${jpeg.size} >>stream\n`,
      jpeg,
      '\nendstream\n',
    );
  });

  const tableStart = size;
  // Readers expect entries of exactly 20 bytes, hence the padding and the space before the line
  // break.
  const entries = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`);
  const count = offsets.length + 1;
  write(
    `xref\n0 ${count}\n0000000000 65535 f \n${entries.join('')}`,
    `trailer<< /Size ${count} /Root 1 0 R /Info << /Title ${utf16Text(title)} >> >>\n`,
    `startxref\n${tableStart}\n%%EOF\n`,
  );
  return new Blob(parts, { type: 'application/pdf' });
}

/** A text as PDF writes it in hexadecimal digits. What takes two units becomes the sign for an unknown one. */
export function utf16Text(text: string): string {
  // Array.from splits by code point, so an emoji arrives as one character of length 2 and gives a
  // single FFFD.
  const units = Array.from(text, (character) => (character.length > 1 ? 0xfffd : character.charCodeAt(0)));
  return `<${[0xfeff, ...units].map((unit) => unit.toString(16).toUpperCase().padStart(4, '0')).join('')}>`;
}
